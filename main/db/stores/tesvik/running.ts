import { and, count } from 'drizzle-orm';
import type { AnySQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core';
import type { IncentiveRecord } from '#shared/tesvik/kayit-turleri.ts';
import type { Db } from '../../connection.ts';
import * as tables from '../../schema/index.ts';
import { inList } from '../conditions.ts';

type Counted = SQLiteTable & Record<'companyId' | 'status', AnySQLiteColumn<{ data: string }>>;

const TABLES: Readonly<Record<IncentiveRecord, Counted>> = {
  belge: tables.incentiveCertificates,
  diib: tables.diibCertificates,
  proje: tables.destekProjects,
  merkez: tables.argeIndCenters,
  teknokent: tables.tgbRegistrations,
  tubitak: tables.tkdFiles,
  kosgeb: tables.kosFiles,
  gumruk: tables.istisnaGumrukFiles,
  fon: tables.girisVcObligations,
  doviz: tables.ddFiles,
};

const RUNNING = ['aktif', 'acik'];

/** How many records of the kind these companies have that are neither closed nor archived. */
export function countRunningIncentives(db: Db, kind: IncentiveRecord, companyIds: readonly string[]): number {
  const { companyId, status } = TABLES[kind];
  const found = db
    .select({ records: count() })
    .from(TABLES[kind])
    .where(and(inList(companyId, companyIds), inList(status, RUNNING)))
    .get();
  return found?.records ?? 0;
}
