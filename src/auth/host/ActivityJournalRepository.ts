/*
 * Turns raw activity rows into lines the owner can read. The table of texts does double duty: its
 * keys choose which actions the query fetches, and its functions build the title and detail from
 * the JSON stored with the row. Those values are unchecked, so the helpers at the end drop what is
 * missing or unreadable instead of failing, and one bad row can't keep the rest of the journal
 * from loading.
 */
import { desc, inArray } from 'drizzle-orm'
import { AppPermission } from '../../common/AppPermission'
import { formatMoney } from '../../common/format'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type ActivityLog, ActivityLogsTable } from '../../data/db/tables'
import { userNames } from './userNames'

export interface ActivityEntry {
  id: number
  action: JournalAction
  createdAt: Date
  title: string
  detail: string
  userName?: string
  authoriserName?: string
}

export type JournalAction = ActivityLog['action']

/** The sensitive events of the shop, as the owner reads them. */
export class ActivityJournalRepository {
  constructor(private readonly db: AppDatabase) {}

  /** The latest entries, newest first. */
  loadJournal(): ActivityEntry[] {
    // Read once for the whole list, then looked up twice for each entry: for the user and for the
    // authoriser.
    const names = userNames(this.db)
    // The filter on actions is part of the query, so rows without a text don't use up places under
    // the limit. Ids stand in for time in the ordering.
    return this.db
      .select()
      .from(ActivityLogsTable)
      .where(inArray(ActivityLogsTable.action, Object.keys(texts) as JournalAction[]))
      .orderBy(desc(ActivityLogsTable.id))
      .limit(mostEntries)
      .all()
      .map(log => entryOf(log, names))
  }
}

const mostEntries = 300

function entryOf(log: ActivityLog, names: Map<unknown, string>): ActivityEntry {
  const values = recordIn(log.newValues)
  // Without an authorizedBy in the new values the lookup gives undefined, and the entry simply has
  // no authoriser. The map takes unknown keys because the id comes out of unchecked JSON.
  return {
    id: log.id,
    action: log.action,
    createdAt: log.createdAt,
    ...texts[log.action](values, recordIn(log.oldValues)),
    userName: names.get(log.activityUserId),
    authoriserName: names.get(values.authorizedBy),
  }
}

type Values = Record<string, unknown>
type Texts = (values: Values, oldValues: Values) => { title: string; detail: string }

/**
 * The Record type demands a text for each action the column allows, so a new action doesn't
 * compile until it has one here, and with that it also enters the query.
 */
const texts: Record<JournalAction, Texts> = {
  // The stored key may name a permission that AppPermission no longer has; the general title then
  // takes its place.
  permission_override: ({ permission, action }) => ({
    title: AppPermission[permission as AppPermission]?.label ?? 'Autorisation',
    detail: joined([action]),
  }),
  sale_cancelled: ({ reason }, { reference }) => ({ title: 'Vente annulée', detail: joined([reference, reason]) }),
  purchase_cancelled: ({ reference, supplier }) => ({
    title: 'Réception annulée',
    detail: joined([reference, supplier]),
  }),
  // Shows the total before and after, so a change from 5000 to 4500 reads as the two amounts with
  // an arrow between them.
  purchase_corrected: ({ reference, supplier, total }, before) => ({
    title: 'Réception corrigée',
    detail: joined([reference, supplier, [before.total, total].map(Number).map(formatMoney).join(' → ')]),
  }),
  refusal_taken_back: ({ patient, amount }, { reference }) => ({
    title: 'Refus d’assureur annulé',
    detail: joined([patient, reference, formatMoney(Number(amount))]),
  }),
  // One action covers both directions of payment: a payee among the new values makes it a payment
  // to a supplier, otherwise the payer is named. Who received it and who entered it are added only
  // if the old values tell.
  payment_revoked: ({ payer, payee, amount }, { reference, receivedBy, paidBy }) => ({
    title: payee ? 'Paiement à un fournisseur annulé' : 'Paiement annulé',
    detail: joined([
      payer ?? payee,
      reference,
      formatMoney(Number(amount)),
      receivedBy && `reçu par ${receivedBy}`,
      paidBy && `saisi par ${paidBy}`,
    ]),
  }),
  permission_changed: ({ role, permission, granted }) => ({
    title: granted ? 'Droit accordé' : 'Droit retiré',
    detail: joined([role, permission], ' : '),
  }),
  medicine_reviewed: ({ name, list }) => ({ title: 'Liste vérifiée', detail: joined([name, list], ' : ') }),
  user_created: values => ({ title: 'Compte créé', detail: accountChanges(values) }),
  user_updated: values => ({ title: 'Compte modifié', detail: accountChanges(values) }),
}

/**
 * Password and PIN count only as present or not; whatever is stored there is never printed.
 */
const accountChanges = ({ name, role, status, password, pin }: Values) =>
  joined([name, role, status, password && 'mot de passe changé', pin && 'code PIN changé'])

/**
 * Keeps non-empty strings only, so [undefined, 'TKT-7', ''] gives "TKT-7" without stray
 * separators. A bare number would vanish as well, which is why amounts go through formatMoney
 * first.
 */
const joined = (parts: unknown[], by = ' · ') => parts.filter(part => part && typeof part === 'string').join(by)

/** A text that can't be read leaves its line with what doesn't depend on it. */
function recordIn(json: string | null): Values {
  try {
    // Object() turns a parsed null into an empty object, so the texts can destructure the result
    // without throwing.
    return Object(JSON.parse(json ?? '{}'))
  } catch {
    return {}
  }
}
