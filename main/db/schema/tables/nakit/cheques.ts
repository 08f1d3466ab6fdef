import { index, text } from 'drizzle-orm/sqlite-core';
import type { ChequeDirection, ChequeStatus } from '#shared/nakit/records/cheques.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';

export const cheques = table(
  'cheques',
  {
    id: idColumn(),
    companyId: companyColumn(),
    direction: text().$type<ChequeDirection>().notNull(),
    chequeNo: text().notNull(),
    /** The drawee as it stands on the cheque, not one of the banks that the company works with. */
    bankName: text().notNull(),
    counterparty: text(),
    issueDate: text(),
    dueDate: text().notNull(),
    amountMinor: minorColumn().notNull(),
    currency: text().notNull(),
    /** The day on which its money moved, or it came to another end; none of those settled before it was kept. */
    settledOn: text(),
    /** In the portfolio, archived, or what became of it. */
    ...recordColumns<ChequeStatus>('portfoy'),
  },
  (t) => [index('cheques_company_idx').on(t.companyId, t.direction, t.status, t.dueDate)],
);
