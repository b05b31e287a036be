/** What the shelves hold, always the same and in the same order. */
export interface Article {
  name: string
  category: string
  medicine?: { dci: string; dosage: string; form: string; laboratory: string; list: string }
}

export function makeArticles(count: { medicines: number; otherGoods: number }): Article[] {
  return [...medicines().slice(0, count.medicines), ...otherGoods().slice(0, count.otherGoods)]
}

function medicines(): Article[] {
  return packSizes.flatMap(size =>
    laboratories.flatMap(laboratory =>
      molecules.flatMap(([dci, category, list, forms, dosages]) =>
        forms.split('|').flatMap(form =>
          dosages.split('|').map(dosage => ({
            name: `${dci} ${laboratory} ${dosage} ${form} B/${size}`,
            category,
            medicine: { dci, dosage, form, laboratory, list },
          })),
        ),
      ),
    ),
  )
}

function otherGoods(): Article[] {
  return goodsSizes.flatMap(size =>
    goodsBrands.flatMap(brand =>
      goods.flatMap(([category, names]) =>
        names.split(',').map(name => ({ name: `${name} ${brand} ${size}`, category })),
      ),
    ),
  )
}

const packSizes = [16, 30, 8, 60]

const laboratories = [
  ['Altimède', 'Aurélys', 'Baobalys', 'Cobalène', 'Éburnia', 'Ivoréa', 'Kéramède', 'Laboréa', 'Lagunia'],
  ['Médilune', 'Orphélia', 'Palmédic', 'Sanoréa', 'Solphéa', 'Sylvamède', 'Téraphyl', 'Verdanéa', 'Zénaphyl'],
].flat()

/** Molecule, therapeutic class, prescription list, forms, dosages. */
const molecules: [string, string, string, string, string][] = [
  ['Paracétamol', 'Antalgiques', 'none', 'comprimé|sachet|suppositoire', '500 mg|1 g'],
  ['Amoxicilline', 'Antibiotiques', 'list1', 'gélule|sachet', '250 mg|500 mg|1 g'],
  ['Artéméther luméfantrine', 'Antipaludiques', 'list1', 'comprimé|sirop', '20/120 mg|80/480 mg'],
  ['Ibuprofène', 'Anti-inflammatoires', 'none', 'comprimé|sirop', '200 mg|400 mg'],
  ['Métronidazole', 'Antibiotiques', 'list1', 'comprimé|ovule', '250 mg|500 mg'],
  ['Oméprazole', 'Gastro-entérologie', 'list2', 'gélule', '10 mg|20 mg|40 mg'],
  ['Amlodipine', 'Cardiologie', 'list1', 'comprimé', '5 mg|10 mg'],
  ['Metformine', 'Diabétologie', 'list1', 'comprimé', '500 mg|850 mg|1 g'],
  ['Phloroglucinol', 'Gastro-entérologie', 'none', 'comprimé|lyophilisat', '80 mg|160 mg'],
  ['Cétirizine', 'Allergologie', 'list2', 'comprimé|sirop', '5 mg|10 mg'],
  ['Ciprofloxacine', 'Antibiotiques', 'list1', 'comprimé', '250 mg|500 mg|750 mg'],
  ['Diclofénac', 'Anti-inflammatoires', 'list2', 'comprimé|gel|suppositoire', '50 mg|100 mg'],
  ['Acide acétylsalicylique', 'Antalgiques', 'none', 'comprimé|sachet', '100 mg|500 mg'],
  ['Amoxicilline acide clavulanique', 'Antibiotiques', 'list1', 'comprimé|sachet', '500/62,5 mg|1 g/125 mg'],
  ['Tramadol', 'Antalgiques', 'list1', 'gélule|comprimé', '50 mg|100 mg'],
  ['Azithromycine', 'Antibiotiques', 'list1', 'comprimé|sirop', '250 mg|500 mg'],
  ['Losartan', 'Cardiologie', 'list1', 'comprimé', '50 mg|100 mg'],
  ['Lévothyroxine', 'Endocrinologie', 'list2', 'comprimé', '25 µg|50 µg|75 µg|100 µg'],
  ['Salbutamol', 'Pneumologie', 'list1', 'aérosol|sirop', '100 µg|2 mg'],
  ['Prednisolone', 'Anti-inflammatoires', 'list1', 'comprimé effervescent', '5 mg|20 mg'],
  ['Fer acide folique', 'Vitamines et minéraux', 'none', 'comprimé|sirop', '50 mg|100 mg'],
  ['Acide ascorbique', 'Vitamines et minéraux', 'none', 'comprimé à croquer|sachet', '500 mg|1 g'],
  ['Lopéramide', 'Gastro-entérologie', 'list2', 'gélule', '2 mg'],
  ['Albendazole', 'Antiparasitaires', 'list2', 'comprimé|suspension', '200 mg|400 mg'],
  ['Fluconazole', 'Antifongiques', 'list1', 'gélule', '50 mg|150 mg|200 mg'],
  ['Atorvastatine', 'Cardiologie', 'list1', 'comprimé', '10 mg|20 mg|40 mg|80 mg'],
  ['Bisoprolol', 'Cardiologie', 'list1', 'comprimé', '2,5 mg|5 mg|10 mg'],
  ['Furosémide', 'Cardiologie', 'list2', 'comprimé', '20 mg|40 mg'],
  ['Glibenclamide', 'Diabétologie', 'list1', 'comprimé', '2,5 mg|5 mg'],
  ['Carbocistéine', 'Pneumologie', 'none', 'sirop|sachet', '2 %|5 %|750 mg'],
  ['Dompéridone', 'Gastro-entérologie', 'list2', 'comprimé|suspension', '10 mg'],
  ['Clotrimazole', 'Antifongiques', 'none', 'crème|ovule', '1 %|500 mg'],
  ['Diazépam', 'Neurologie', 'list1', 'comprimé|solution buvable', '2 mg|5 mg|10 mg'],
  ['Carbamazépine', 'Neurologie', 'list1', 'comprimé', '200 mg|400 mg'],
  ['Amitriptyline', 'Neurologie', 'list1', 'comprimé', '25 mg|50 mg'],
  ['Morphine', 'Antalgiques', 'narcotic', 'comprimé|gélule', '10 mg|30 mg|60 mg'],
  ['Fentanyl', 'Antalgiques', 'narcotic', 'patch', '25 µg/h|50 µg/h'],
  ['Lévonorgestrel', 'Gynécologie', 'none', 'comprimé', '1,5 mg'],
  ['Progestérone', 'Gynécologie', 'list1', 'capsule', '100 mg|200 mg'],
  ['Timolol', 'Ophtalmologie', 'list1', 'collyre', '0,25 %|0,5 %'],
  ['Chlorhexidine', 'Antiseptiques', 'none', 'solution|bain de bouche', '0,12 %|0,5 %'],
  ['Povidone iodée', 'Antiseptiques', 'none', 'solution|gel', '4 %|10 %'],
  ['Kétoprofène', 'Anti-inflammatoires', 'list2', 'gel|comprimé', '2,5 %|100 mg|150 mg'],
  ['Hydrochlorothiazide', 'Cardiologie', 'list2', 'comprimé', '12,5 mg|25 mg'],
  ['Colchicine', 'Rhumatologie', 'list1', 'comprimé', '1 mg'],
  ['Allopurinol', 'Rhumatologie', 'list1', 'comprimé', '100 mg|200 mg|300 mg'],
  ['Magnésium vitamine B6', 'Vitamines et minéraux', 'none', 'comprimé|ampoule', '48 mg|100 mg'],
  ['Zinc', 'Vitamines et minéraux', 'none', 'comprimé|sirop', '15 mg|20 mg'],
  ['Érythromycine', 'Antibiotiques', 'list1', 'comprimé|sachet', '250 mg|500 mg'],
  ['Doxycycline', 'Antibiotiques', 'list1', 'comprimé', '100 mg|200 mg'],
  ['Bétaméthasone', 'Dermatologie', 'list1', 'crème|pommade', '0,05 %|0,1 %'],
  ['Acide fusidique', 'Dermatologie', 'list1', 'crème|pommade', '2 %'],
  ['Desloratadine', 'Allergologie', 'list2', 'comprimé|sirop', '0,5 mg/ml|5 mg'],
  ['Montélukast', 'Pneumologie', 'list1', 'comprimé', '4 mg|5 mg|10 mg'],
  ['Ésoméprazole', 'Gastro-entérologie', 'list2', 'comprimé', '20 mg|40 mg'],
  ['Sels de réhydratation orale', 'Gastro-entérologie', 'none', 'sachet', '20,5 g'],
]

const goodsSizes = [
  '50 ml',
  '100 ml',
  '200 ml',
  '400 ml',
  'lot de 2',
  'lot de 3',
  'format voyage',
  'format familial',
  'recharge',
]

const goodsBrands = [
  ['Akwaréa', 'Bélanthé', 'Câlinou', 'Dermanya', 'Floréva', 'Hygialis', 'Karitéa', 'Lysandre'],
  ['Maternéa', 'Naturivoire', 'Océalys', 'Purélia', 'Rosalune', 'Savanéa', 'Tendralis', 'Yasminéa'],
].flat()

const goods: [string, string][] = [
  ['Bébé', 'Lait de toilette,Couches,Lingettes,Biberon,Crème pour le change,Eau nettoyante,Lait infantile 1er âge'],
  ['Visage', 'Crème hydratante,Gel nettoyant,Eau micellaire,Masque purifiant,Baume à lèvres,Sérum éclat'],
  ['Corps', 'Gel douche,Beurre de karité,Lait corporel,Déodorant,Savon surgras,Huile sèche,Crème mains'],
  ['Cheveux', 'Shampooing doux,Après-shampooing,Lotion antichute,Shampooing antipelliculaire'],
  ['Hygiène bucco-dentaire', 'Dentifrice,Brosse à dents,Bain de bouche,Fil dentaire'],
  ['Solaire', 'Crème solaire SPF 30,Crème solaire SPF 50,Lait après-soleil'],
  ['Premiers soins', 'Pansements,Compresses stériles,Bande élastique,Sparadrap,Coton hydrophile,Gel hydroalcoolique'],
  ['Matériel médical', 'Thermomètre,Tensiomètre,Seringues,Gants d’examen,Masques chirurgicaux,Attelle de poignet'],
]

/** 4,000 customers. */
export function customerNames(): string[] {
  return secondNames.flatMap(second =>
    surnames.flatMap(surname => givenNames.map(name => `${name}${second} ${surname}`)),
  )
}

const surnames = [
  ['Aka', 'Assi', 'Bamba', 'Coulibaly', 'Diabaté', 'Diallo', 'Diarra', 'Fofana', 'Gnagne', 'Kaboré'],
  ['Kacou', 'Kamagaté', 'Koffi', 'Konan', 'Konaté', 'Koné', 'Kouadio', 'Kouakou', 'Kouamé', 'Kouassi'],
  ['Kra', 'Loba', "N'Dri", "N'Goran", "N'Guessan", 'Ouattara', 'Ouédraogo', 'Sangaré', 'Sanogo', 'Sawadogo'],
  ['Sidibé', 'Silué', 'Soro', 'Tanoh', 'Touré', 'Traoré', 'Yao', 'Yapi', 'Zadi', 'Zongo'],
].flat()

const givenNames = [
  ['Adjoua', 'Affoué', 'Ahou', 'Akissi', 'Amenan', 'Aminata', 'Awa', 'Aya', 'Fatou', 'Mariam'],
  ['Adama', 'Brahima', 'Ibrahim', 'Issa', 'Kader', 'Lamine', 'Mamadou', 'Moussa', 'Seydou', 'Souleymane'],
].flat()

const secondNames = ['', ' Ange', ' Grâce', ' Désiré', ' Marie']
