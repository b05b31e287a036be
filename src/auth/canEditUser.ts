import type { Role } from '../data/db/tables'

/** The accounts of titulaires are for titulaires alone. */
export const canEditUser = (isTitulaire: boolean, role: Role | null) => isTitulaire || role?.slug !== 'super-admin'
