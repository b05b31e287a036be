/*
 * Times the smallest piece of work behind figures of the bench, straight on a database file and
 * without the till. The steps run one after another, so none competes with the next, and their
 * times end up in one record. `printFigure` looks a time up by the exact `work` text of a figure,
 * so a key and that text have to change together.
 */
import { execFileSync } from 'node:child_process'
import type { AddressInfo } from 'node:net'
import Database from 'better-sqlite3'
import { WebSocket, WebSocketServer } from 'ws'
import { foldSearchText } from '../../src/common/foldSearchText'
import { median } from './median'

/** What the SQL of a screen's first data costs on its own. */
const firstData: Record<string, string> = {
  products: 'select * from products where is_active and deleted_at is null order by name limit 60',
  categories: 'select * from categories order by sort_order, name',
  'product-edit': 'select * from products left join medicines on product_id = products.id where products.id = 1',
  'product-expiry': `select * from product_batches where quantity > 0 and expiry_date < unixepoch() + 90 * 86400
    order by expiry_date limit 100`,
  'product-review': 'select * from product_reviews join products on products.id = product_id',
  inventory: 'select * from inventories order by created_at desc, id desc limit 50',
  'inventory-detail': 'select * from inventory_items where inventory_id = 1 order by id limit 60',
  missing: 'select * from missing_requests order by created_at desc',
  users: 'select * from users join roles on roles.id = role_id',
  activity: 'select * from activity_logs order by id desc limit 100',
}

/** The least that each work of the bench takes, by its name. */
export async function bareWork(file: string): Promise<Record<string, number>> {
  const db = new Database(file)
  // With FULL, SQLite syncs to disk at each commit. Each `save.run()` below is a commit of its
  // own, so that wait is part of its time.
  db.pragma('synchronous = FULL')
  const names = db.prepare('select name from products').pluck().all() as string[]
  // Folded before the clock runs, so that only the search through the texts is timed.
  const texts = names.map(foldSearchText)
  const save = db.prepare("update products set name = 'Article' where id = 13001")
  const bare: Record<string, number> = {
    'start to a usable sign-in page': await median(3, startNode),
    'call to the host and back': await echo(),
    'key typed in the product search, result drawn': await median(50, () =>
      texts.filter(text => text.includes('amox')),
    ),
    'product saved, every list up to date': await median(20, () => save.run()),
  }
  for (const [name, sql] of Object.entries(firstData)) {
    const statement = db.prepare(sql)
    bare[`first data: ${name}`] = await median(5, () => statement.all())
  }
  db.close()
  return bare
}

function startNode(): void {
  // Blocks until the child has exited: the time holds Node's own start, loading the native module
  // and opening a database.
  execFileSync(process.execPath, ['-e', "new (require('better-sqlite3'))(':memory:')"])
}

async function echo(): Promise<number> {
  // Port 0 lets the system choose a free one, which `address()` can tell only after `listening`.
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  server.on('connection', socket => socket.on('message', message => socket.send(message)))
  await new Promise(resolve => server.once('listening', resolve))
  const socket = new WebSocket(`ws://127.0.0.1:${(server.address() as AddressInfo).port}`)
  await new Promise(resolve => socket.once('open', resolve))
  // One message is under way at a time: the next goes out once the answer is back.
  const time = await median(300, () => {
    socket.send('x')
    return new Promise(resolve => socket.once('message', resolve))
  })
  socket.close()
  server.close()
  return time
}
