import { index, text } from 'drizzle-orm/sqlite-core';
import type { DiibStatus } from '#shared/tesvik/yatirim/records.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';

const amountColumn = () => minorColumn().notNull().default(0);

/** Permits to import free of tax what goes into exports. An amount of zero is one that nobody has entered. */
export const diibCertificates = table(
  'diib_certificates',
  {
    id: idColumn(),
    companyId: companyColumn(),
    certificateNo: text().notNull(),
    currency: text().notNull(),
    startDate: text(),
    endDate: text(),
    importCommitmentMinor: amountColumn(),
    exportCommitmentMinor: amountColumn(),
    importActualMinor: amountColumn(),
    exportActualMinor: amountColumn(),
    ...recordColumns<DiibStatus>('acik'),
  },
  (t) => [index('diib_certificates_company_idx').on(t.companyId, t.status)],
);
