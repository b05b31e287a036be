import type { AppPermission } from '../common/AppPermission'

/** The rights of one user. The titulaire has them all, whatever the database grants to the role. */
export class PermissionSet {
  static readonly empty = new PermissionSet(false)

  constructor(
    readonly allowsAll: boolean,
    readonly keys: ReadonlySet<string> = new Set(),
  ) {}

  allows(permission: AppPermission): boolean {
    return this.allowsAll || this.keys.has(permission)
  }

  equals({ allowsAll, keys }: PermissionSet): boolean {
    return this.allowsAll === allowsAll && this.keys.size === keys.size && [...keys].every(key => this.keys.has(key))
  }
}
