import { eq } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type Setting, SettingsTable } from '../../data/db/tables/settings'

/** The shop's settings: a text for each key. They travel with the database and hold for every user. */
export class SettingsRepository {
  constructor(private readonly db: AppDatabase) {}

  findByKey(key: string): Setting | undefined {
    return this.db.select().from(SettingsTable).where(eq(SettingsTable.key, key)).get()
  }

  get(key: string): string | null {
    return this.findByKey(key)?.value ?? null
  }

  /** A setting that is already there keeps its group and type. */
  set(
    key: string,
    value: string | null,
    { group = 'general', type = 'text' }: Partial<Pick<Setting, 'group' | 'type'>> = {},
  ): void {
    this.db.upsert(SettingsTable, { key, value, group, type }, [SettingsTable.key], { value, updatedAt: new Date() })
  }

  getBool(key: string, byDefault = false): boolean {
    const value = this.get(key)
    return value === null ? byDefault : value === '1' || value.toLowerCase() === 'true'
  }

  setBool(key: string, value: boolean, group: Setting['group']): void {
    this.set(key, value ? '1' : '0', { group, type: 'boolean' })
  }

  autoPrintReceiptEnabled(): boolean {
    return this.getBool('auto_print_receipt', true)
  }

  receiptPrefix(): string {
    return this.get('receipt_prefix') ?? 'TKT'
  }

  readLowStockThreshold(): number {
    const value = this.get('low_stock_threshold') ?? ''
    return /^[+-]?\d+$/.test(value.trim()) ? Number(value) : 10
  }
}
