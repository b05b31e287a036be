import { and, asc, desc, eq, isNotNull, isNull, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { digestOf } from '../../data/db/digestOf'
import { queueRowInsert, queueRowUpdate } from '../../data/db/syncQueue'
import { type Role, RolesTable, type User, type UsersCompanion, UsersTable } from '../../data/db/tables'
import { type UserProfile, userProfile } from './userProfile'

export interface UserWithRole {
  user: UserProfile
  role: Role | null
}

export class UsersRepository {
  constructor(private readonly db: AppDatabase) {}

  /** In capitals or not; older files may have both. A deleted user isn't found. */
  findByEmail(email: string): User | undefined {
    return this.db
      .select()
      .from(UsersTable)
      .where(and(sql`lower(${UsersTable.email}) = lower(${email})`, isNull(UsersTable.deletedAt)))
      .orderBy(desc(eq(UsersTable.email, email)))
      .get()
  }

  /** Deleted users are found too. */
  findById(id: number): User | undefined {
    return this.db.select().from(UsersTable).where(eq(UsersTable.id, id)).get()
  }

  getUserWithRole(id: number): UserWithRole | undefined {
    return this.usersWithRoles().where(eq(UsersTable.id, id)).get()
  }

  /** Those who can sign in by PIN. */
  listActiveUsersWithRoles(): UserWithRole[] {
    return this.usersWithRoles()
      .where(and(eq(UsersTable.isActive, true), isNull(UsersTable.deletedAt), isNotNull(UsersTable.pinCode)))
      .orderBy(asc(UsersTable.name))
      .all()
  }

  /** Everybody, those switched off or deleted too. */
  listUsersWithRoles(): UserWithRole[] {
    return this.usersWithRoles().orderBy(asc(UsersTable.name)).all()
  }

  /** Those who work here: sellers to filter by, technicians to choose. */
  listActiveUsers(): { id: number; name: string }[] {
    return this.db
      .select({ id: UsersTable.id, name: UsersTable.name })
      .from(UsersTable)
      .where(and(eq(UsersTable.isActive, true), isNull(UsersTable.deletedAt)))
      .orderBy(asc(UsersTable.name))
      .all()
  }

  /** Deleted accounts keep their e-mail, whatever its capitals. */
  isEmailTaken(email: string, byOtherThan?: number): boolean {
    return this.db
      .select({ id: UsersTable.id, email: UsersTable.email })
      .from(UsersTable)
      .all()
      .some(user => user.id !== byOtherThan && user.email.toLowerCase() === email.toLowerCase())
  }

  /** Deleted accounts give their PIN back, inactive ones keep it. */
  isPinTaken(pin: string, byOtherThan?: number): boolean {
    return this.db
      .select({ id: UsersTable.id })
      .from(UsersTable)
      .where(and(eq(UsersTable.pinCode, digestOf(pin)), isNull(UsersTable.deletedAt)))
      .all()
      .some(({ id }) => id !== byOtherThan)
  }

  touchLastLogin(id: number): void {
    this.db.update(UsersTable, { lastLoginAt: new Date() }, eq(UsersTable.id, id))
  }

  insertUser(values: typeof UsersTable.$inferInsert): number {
    const id = this.db.insert(UsersTable, values)
    queueRowInsert(this.db, 'users', id)
    return id
  }

  updateUser(id: number, changes: UsersCompanion): void {
    this.db.update(UsersTable, changes, eq(UsersTable.id, id))
    queueRowUpdate(this.db, 'users', id)
  }

  private usersWithRoles() {
    return this.db
      .select({ user: userProfile, role: RolesTable })
      .from(UsersTable)
      .leftJoin(RolesTable, eq(RolesTable.id, UsersTable.roleId))
  }
}
