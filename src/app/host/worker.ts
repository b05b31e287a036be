/*
 * Runs the background tasks in a worker thread, on a read-only connection to the database named in
 * `workerData`. Calls and results pass through the parent port, in the link's encoding.
 */
import { parentPort, workerData } from 'node:worker_threads'
import Database from 'better-sqlite3'
import { createBirpc } from 'birpc'
import { AppDatabaseBase } from '../../data/db/AppDatabaseBase'
import { decode, encode } from '../../link/protocol'
import { backgroundTasks } from './backgroundTasks'

const db = new AppDatabaseBase(() => new Database(workerData.file, { readonly: true }))

createBirpc(backgroundTasks(db), {
  post: message => parentPort?.postMessage(message),
  on: receive => parentPort?.on('message', receive),
  serialize: encode,
  deserialize: decode,
})
