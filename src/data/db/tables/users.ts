/*
 * Lays out who may use the program and what they may do: a user has one role, and a role is
 * granted permissions through a table of pairs. Here the links are real foreign keys, so roles and
 * permissions must exist before the rows that name them, and cannot be deleted while such rows
 * remain.
 */
import { primaryKey } from 'drizzle-orm/sqlite-core'
import { boolean, dateTime, id, insertedAt, secret, table, text, type UpdateRecord, wholeNumber } from '../columns'

export const RolesTable = table('roles', {
  id: id(),
  name: text(50).notNull(),
  slug: text(50).notNull().unique(),
  description: text(),
  isSystem: boolean().notNull().default(false),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type Role = typeof RolesTable.$inferSelect
export type RolesCompanion = UpdateRecord<typeof RolesTable>

/**
 * password and pinCode are secret columns, which toJson masks when their value is a Secret. The
 * email stays taken while the row exists, even with deletedAt set.
 */
export const UsersTable = table('users', {
  id: id(),
  name: text(100).notNull(),
  email: text(150).notNull().unique(),
  phone: text(),
  password: secret().notNull(),
  pinCode: secret(),
  avatar: text(),
  roleId: wholeNumber()
    .notNull()
    .references(() => RolesTable.id),
  isActive: boolean().notNull().default(true),
  lastLoginAt: dateTime(),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
  deletedAt: dateTime(),
})
export type User = typeof UsersTable.$inferSelect
export type UsersCompanion = UpdateRecord<typeof UsersTable>

export const PermissionsTable = table('permissions', {
  id: id(),
  name: text(100).notNull(),
  slug: text(100).notNull().unique(),
  module: text(50).notNull(),
  description: text(),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type Permission = typeof PermissionsTable.$inferSelect
export type PermissionsCompanion = UpdateRecord<typeof PermissionsTable>

/**
 * The pair is the primary key, so granting the same permission to a role twice fails. There is no
 * id of its own, which is why topics.ts reports such changes by roleId.
 */
export const RolePermissionsTable = table(
  'role_permissions',
  {
    roleId: wholeNumber()
      .notNull()
      .references(() => RolesTable.id),
    permissionId: wholeNumber()
      .notNull()
      .references(() => PermissionsTable.id),
  },
  grant => [primaryKey({ columns: [grant.roleId, grant.permissionId] })],
)
export type RolePermission = typeof RolePermissionsTable.$inferSelect
export type RolePermissionsCompanion = UpdateRecord<typeof RolePermissionsTable>
