import { eq } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { ledgerBatches } from '../belge/ledgers.ts';
import { companyPeriodColumns } from '../sirket/periods.ts';
import { customers } from './customers.ts';

/** To a customer about its receivables (120), or to a supplier about its payables (320). */
export type LetterDirection = 'musteri' | 'satici';

/** Letters that ask a counterparty to confirm its balance. They keep what the ledger said when they were written. */
export const reconciliationLetters = table(
  'reconciliation_letters',
  {
    id: idColumn(),
    ...companyPeriodColumns(),
    letterNo: text().notNull(),
    direction: text().$type<LetterDirection>().notNull(),
    accountPrefix: text().notNull(),
    /** The counterparty's code, or its account's. */
    counterpartyKey: text().notNull(),
    counterpartyName: text().notNull(),
    customerId: text().references(() => customers.id),
    taxNo: text(),
    /** The last day whose movements count. */
    asOfDate: text().notNull(),
    currency: text().notNull().default('TRY'),
    sourceBatchId: text()
      .notNull()
      .references(() => ledgerBatches.id),
    sourceLabel: text().notNull(),
    entryCount: integer().notNull(),
    debitTotalMinor: minorColumn().notNull(),
    creditTotalMinor: minorColumn().notNull(),
    /** Debit less credit. */
    balanceMinor: minorColumn().notNull(),
    stage: text().$type<'hazirlandi' | 'gonderildi' | 'yanit_geldi'>().notNull().default('hazirlandi'),
    sentAt: text(),
    sentChannel: text().$type<'eposta' | 'posta' | 'kep' | 'elden' | 'diger'>(),
    reminderDate: text(),
    replyKind: text().$type<'mutabik' | 'mutabik_degil'>(),
    repliedAt: text(),
    /** The counterparty's balance, signed as in the company's own books. */
    replyBalanceMinor: minorColumn(),
    /** The counterparty's balance less the company's. */
    replyDifferenceMinor: minorColumn(),
    replyExplanation: text(),
    /** The task that was opened for a difference. */
    taskId: text(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('reconciliation_letters_no_uq').on(t.companyId, t.letterNo),
    index('reconciliation_letters_company_period_idx').on(t.companyId, t.periodId, t.status),
    uniqueIndex('reconciliation_letters_scope_uq')
      .on(t.companyId, t.periodId, t.direction, t.counterpartyKey, t.asOfDate, t.currency)
      .where(eq(t.status, 'aktif')),
    index('reconciliation_letters_reminder_idx').on(t.companyId, t.stage, t.reminderDate),
  ],
);
