import { beforeAll, expect, test } from 'vitest'
import { testPrinter } from '../src/printing/host/testPrinter'
import { linesOnPaper } from '../src/printing/testPaper'
import { openShop } from './browser'
import { pressTwice } from './pressTwice'
import { scan } from './scan'
import { addCashier, cashier, signIn } from './signIn'
import { withDatabase } from './till'

const shop = openShop()

beforeAll(async () => {
  await (await signIn(await shop.newPage())).close()
  addCashier(shop.till)
  withDatabase(shop.till, db =>
    db.exec(`
      insert into settings (key, value, "group", type) values ('restaurant_mode', '1', 'restaurant', 'boolean');
      insert into dining_areas (id, name) values (1, 'Terrasse');
      insert into dining_tables (id, area_id, name, seats, sort_order) values (1, 1, 'T1', 2, 1), (2, 1, 'T2', 4, 2);
      insert into cash_registers (user_id, status, opening_amount) select id, 'open', 0 from users;
      insert into products (id, name, sku, barcode) values (1, 'Pizza', 'PIZZA', '3400930000011');
      insert into product_prices (product_id, price_type_id, price) values (1, 1, 3000);
      insert into stock (product_id, quantity) values (1, 40);
      insert into duty_periods (starts_at, ends_at, kind) values (unixepoch() - 60, unixepoch() + 3600, 'night');
      insert into products (id, name, sku, track_stock) values (2, 'Honoraire de garde', 'GARDE', 0);
      insert into settings (key, value) values ('duty_fee', '500.0')`),
  )
})

test('a table is served, sent to the kitchen, left, taken up by another page and paid', async () => {
  const { port, jobs } = await testPrinter()
  const printer = { id: 'k', name: 'Cuisine', ipAddress: '127.0.0.1', port, role: 'kitchen', paperSize: '80mm' }
  withDatabase(shop.till, db =>
    db.prepare("insert into settings (key, value) values ('printers', ?)").run(JSON.stringify([printer])),
  )
  const page = await signIn(await shop.newPage(), '/pos', cashier)
  const button = (name: string | RegExp, on = page) => on.getByRole('button', { name, exact: typeof name === 'string' })
  const dish = () => scan(page, '3400930000011')
  await page.getByText('Panier vide').waitFor()
  await dish()
  await page.getByRole('main').getByRole('button', { name: 'Salle' }).click()
  await button('Table T1, Libre').click()
  await button('Mettre en pause').click()
  await button('Un couvert de plus').click()
  await button('Ouvrir la table').click()
  await page.getByText('N° 1 · 3 couv.').waitFor()
  await dish()
  await button('Note pour la cuisine').click()
  await button('Bien cuit').click()
  await button('Enregistrer').click()
  await pressTwice(button('Envoyer en cuisine (1)'))
  await page.getByText('Envoyé : Cuisine').waitFor()
  await button('Tout est parti en cuisine').waitFor()
  await expect.poll(() => jobs).toHaveLength(1)
  expect(linesOnPaper(jobs[0]!)).toEqual(expect.arrayContaining(['1 x Pizza', '>> Bien cuit']))

  // Taking it back is not for a cashier alone.
  await button('Retirer Pizza').click()
  await page.getByText('Annuler 1 × Pizza déjà envoyé en cuisine (Table T1)').waitFor()
  await page.keyboard.press('Escape')
  await dish()
  await page.getByText(/Payer 6.000/).waitFor()
  await page.reload()
  await page.getByText('N° 1 · 3 couv.').waitFor()
  // A customer at the counter isn't served on the guests' bill.
  await page.goto('/sales')
  await page.getByRole('navigation').getByRole('button', { name: 'Nouvelle vente' }).click()
  await page.getByText('Panier vide').waitFor()
  await page.getByRole('main').getByRole('button', { name: 'Salle' }).click()
  await button('Table T1, Occupée').getByText(/6.000/).waitFor()

  const other = await signIn(await shop.newPage(), '/tables', cashier)
  for (const on of [page, other]) {
    await button('Table T1, Occupée', on).click()
    await on.getByText('N° 1 · 3 couv.').waitFor()
  }
  // Two at one table: each sees what the other takes down.
  await dish()
  await button(/^Payer.*9.000/, other).click()
  await other.getByText('2 × Pizza').waitFor()
  await button('Envoyer et payer', other).click()
  await button('Montant exact', other).click()
  // One more, for which nobody has been asked yet.
  await dish()
  const ordered = () => withDatabase(shop.till, db => db.prepare('select total from dining_orders').pluck().get())
  await expect.poll(ordered).toBe(12_000)
  await other.getByTestId('pay-validate').click()
  await other.getByText('1 × Pizza').waitFor()
  await button('Envoyer et payer', other).click()
  await other
    .getByTestId('checkout')
    .getByText(/12.000/)
    .first()
    .waitFor()
  await button('Montant exact', other).click()
  await other.getByTestId('pay-validate').click()
  await page.getByText('Cette commande est déjà réglée ou annulée.').waitFor()
  await page.getByText('Panier vide').waitFor()
  expect([jobs[1], jobs[2]].map(job => linesOnPaper(job!))).toEqual([
    expect.arrayContaining(['2 x Pizza']),
    expect.arrayContaining(['1 x Pizza']),
  ])
  const kept = withDatabase(shop.till, db =>
    db
      .prepare(
        'select dining_orders.status, sales.total, (select count(*) from held_sales) from dining_orders join sales',
      )
      .raw()
      .all(),
  )
  expect(kept).toEqual([['paid', 12_000, 1]])
})
