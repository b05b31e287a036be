/**
 * Holds one catalogue of the rights that staff can be given, and derives from it the type of valid
 * keys, a lookup by key and an ordered list of keys. An entry added to the catalogue thus reaches
 * all three at once, and a key taken out stops compiling wherever it is still named through the
 * type. Roles appear just as the default holders of an entry. Nothing here checks whether somebody
 * has a right: the code is plain data, which it doesn't change after loading.
 */
type RoleSlug = 'super-admin' | 'admin' | 'comptable' | 'vendeur' | 'preparateur'

/**
 * The shape that each catalogue entry must have. Its three texts are plain strings, so the
 * compiler catches a missing one but not a misspelt one, while role names are checked against a
 * fixed set.
 */
interface PermissionEntry {
  label: string
  description: string
  /**
   * Entries belong together by equal text, and the prefix of the key doesn't decide it:
   * 'credits.override' is in 'Caisse', 'credits.collect' in 'Clients et crédits'. One differing
   * letter or accent makes another group.
   */
  group: string
  /** Granted when the permission first reaches a database. The titulaire holds every right and is never listed. */
  defaultRoles: RoleSlug[]
}

/**
 * `satisfies` checks every entry against `PermissionEntry` yet keeps the exact keys. With an
 * annotation of `Record<string, PermissionEntry>` instead, the type of keys would accept any
 * string, and a misspelt permission would compile. The order of entries counts, as the list of
 * keys follows it. Groups are not contiguous: 'pos.discount' opens 'Caisse', the 'Pharmacie'
 * entries come next, and 'pos.price_type' goes on with 'Caisse', so whoever groups them must
 * collect by `group` and not start anew at each change. An empty `defaultRoles`, as in
 * 'users.manage', is valid.
 */
const catalogue = {
  'products.manage': {
    label: 'Gérer les articles',
    description: 'Créer, modifier et supprimer les articles, leurs prix et les catégories',
    group: 'Articles et stock',
    defaultRoles: ['admin'],
  },
  'stock.adjust': {
    label: 'Faire des inventaires',
    description: 'Compter le stock et corriger les quantités',
    group: 'Articles et stock',
    defaultRoles: ['admin'],
  },
  'purchases.manage': {
    label: 'Gérer les achats',
    description: 'Fournisseurs, réceptions de marchandise et paiements fournisseurs',
    group: 'Articles et stock',
    defaultRoles: ['admin', 'preparateur'],
  },
  'products.cost': {
    label: "Voir les prix d'achat",
    description: "Prix d'achat et marge dans la liste des produits",
    group: 'Articles et stock',
    defaultRoles: ['admin', 'comptable'],
  },
  'pos.discount': {
    label: 'Accorder une remise',
    description: 'Appliquer une remise sur le panier en caisse',
    group: 'Caisse',
    defaultRoles: ['admin'],
  },
  'pharmacy.dispense_listed': {
    label: 'Délivrer sur ordonnance',
    description: "Délivrer les médicaments de liste I et II sans la validation d'un pharmacien",
    group: 'Pharmacie',
    defaultRoles: ['admin', 'preparateur'],
  },
  'pharmacy.dispense_narcotic': {
    label: 'Délivrer un stupéfiant',
    description: 'Délivrer un stupéfiant, ou valider sa délivrance par un autre',
    group: 'Pharmacie',
    defaultRoles: ['admin'],
  },
  'pharmacy.no_prescription': {
    label: 'Délivrer sans ordonnance',
    description:
      "Autoriser la vente d'un médicament de liste I ou II sans ordonnance (motif enregistré ; jamais un stupéfiant)",
    group: 'Pharmacie',
    defaultRoles: ['admin'],
  },
  'pharmacy.allergy_override': {
    label: 'Délivrer malgré une allergie',
    description: 'Autoriser un médicament qui correspond à une allergie notée au dossier du patient',
    group: 'Pharmacie',
    defaultRoles: ['admin'],
  },
  'pharmacy.records': {
    label: 'Consulter les ordonnances',
    description: 'Ordonnances servies, ordonnancier et dossiers patients',
    group: 'Pharmacie',
    defaultRoles: ['admin', 'preparateur'],
  },
  'pharmacy.narcotics': {
    label: 'Tenir le registre des stupéfiants',
    description: 'Consulter le registre, enregistrer une destruction ou une correction',
    group: 'Pharmacie',
    defaultRoles: ['admin'],
  },
  'insurance.manage': {
    label: 'Gérer les assurances',
    description: 'Assureurs, bordereaux, règlements et refus des organismes payeurs',
    group: 'Pharmacie',
    defaultRoles: ['admin', 'comptable'],
  },
  'pharmacy.duty': {
    label: 'Gérer les gardes',
    description: "Planifier les gardes et fixer l'honoraire de garde",
    group: 'Pharmacie',
    defaultRoles: ['admin'],
  },
  'pos.price_type': {
    label: "Changer le tarif d'un article",
    description: 'Appliquer un prix de gros, demi-gros… à un article du panier',
    group: 'Caisse',
    defaultRoles: ['admin'],
  },
  'pos.credit_sale': {
    label: 'Vendre à crédit',
    description: "Valider une vente non payée en totalité sur le compte d'un client",
    group: 'Caisse',
    defaultRoles: ['admin'],
  },
  'credits.override': {
    label: 'Dépasser le plafond de crédit',
    description: "Vendre à crédit à un client qui dépasse son plafond, n'a pas droit au crédit ou a des crédits échus",
    group: 'Caisse',
    defaultRoles: ['admin'],
  },
  'cash.movements': {
    label: 'Entrées et sorties de caisse',
    description: "Retirer ou ajouter de l'argent dans la caisse (dépenses, retraits, apports)",
    group: 'Caisse',
    defaultRoles: ['admin'],
  },
  'sales.view_all': {
    label: 'Voir toutes les ventes',
    description: 'Historique, tableau de bord et rapports de toute la pharmacie (sinon seulement ses propres ventes)',
    group: 'Ventes',
    defaultRoles: ['admin', 'comptable', 'preparateur'],
  },
  'sales.cancel': {
    label: 'Annuler une vente',
    description: 'Annuler une vente enregistrée (le stock est remis)',
    group: 'Ventes',
    defaultRoles: ['admin'],
  },
  'returns.create': {
    label: 'Faire un retour',
    description: "Enregistrer un retour d'articles et rembourser le client",
    group: 'Ventes',
    defaultRoles: ['admin'],
  },
  'customers.manage': {
    label: 'Gérer les clients',
    description: 'Créer et modifier les fiches clients',
    group: 'Clients et crédits',
    defaultRoles: ['admin', 'comptable', 'preparateur', 'vendeur'],
  },
  'credits.collect': {
    label: 'Encaisser un crédit',
    description: "Enregistrer le remboursement d'un crédit client",
    group: 'Clients et crédits',
    defaultRoles: ['admin', 'comptable', 'preparateur', 'vendeur'],
  },
  'repairs.manage': {
    label: 'Gérer les réparations',
    description:
      'Enregistrer les appareils déposés, suivre les étapes, utiliser les pièces du stock et rendre les appareils aux clients',
    group: 'Réparations',
    defaultRoles: ['admin', 'vendeur'],
  },
  'repairs.unlock_code': {
    label: 'Voir les codes de déverrouillage',
    description: 'Afficher le code ou schéma de déverrouillage laissé par le client',
    group: 'Réparations',
    defaultRoles: ['admin'],
  },
  'restaurant.manage': {
    label: 'Gérer salles et tables',
    description: 'Créer, renommer et supprimer les salles et les tables du mode restaurant',
    group: 'Restaurant',
    defaultRoles: ['admin'],
  },
  'restaurant.void_sent': {
    label: 'Annuler un plat envoyé en cuisine',
    description:
      "Retirer d'une commande un plat déjà parti en cuisine (un bon d'annulation est imprimé), ou annuler toute une commande",
    group: 'Restaurant',
    defaultRoles: ['admin'],
  },
  'promotions.manage': {
    label: 'Gérer les promotions',
    description: 'Créer et modifier les promotions et codes promo',
    group: 'Gestion',
    defaultRoles: ['admin'],
  },
  'reports.view': {
    label: 'Voir les rapports',
    description: 'Consulter les rapports de ventes et les exporter',
    group: 'Gestion',
    defaultRoles: ['admin', 'comptable'],
  },
  'settings.manage': {
    label: 'Modifier les paramètres',
    description: 'Imprimantes, tickets, synchronisation, sauvegardes',
    group: 'Administration',
    defaultRoles: ['admin'],
  },
  'users.manage': {
    label: 'Gérer les utilisateurs',
    description: 'Comptes, codes PIN, rôles et droits, journal des autorisations. Réservé au titulaire par défaut',
    group: 'Administration',
    defaultRoles: [],
  },
} satisfies Record<string, PermissionEntry>

/**
 * The union of the literal keys. It may share its name with the constant below because TypeScript
 * keeps types and values apart, so one ordinary import brings both. The constant's annotation
 * widens the entries to `PermissionEntry`: without it `defaultRoles` would keep the narrow type of
 * each literal, and in strict mode looking for a role in the empty list of 'users.manage' would
 * not compile.
 */
export type AppPermission = keyof typeof catalogue

/** Every action that the pharmacy restricts to some of its staff, in the order in which rights are listed. */
export const AppPermission: Record<AppPermission, PermissionEntry> = catalogue

/**
 * `Object.keys` gives these keys in the order written, since none looks like an integer; such a
 * key would come first. It is declared to return `string[]`, and the cast holds because
 * `catalogue` is a literal with no other keys.
 */
export const appPermissions = Object.keys(catalogue) as AppPermission[]
