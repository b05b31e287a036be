import { getTableColumns } from 'drizzle-orm'
import { type User, UsersTable } from '../../data/db/tables'

/** A user without the digests of password and PIN, which stay on the host. */
export type UserProfile = Omit<User, 'password' | 'pinCode'>

const { password, pinCode, ...columns } = getTableColumns(UsersTable)
export const userProfile = columns
