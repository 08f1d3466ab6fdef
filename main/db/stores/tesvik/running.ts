import { and, count, eq, gte, isNull, ne, notInArray, or, type SQL, sql } from 'drizzle-orm';
import type { AnySQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core';
import { GUMRUK_ENDED_STATUSES } from '#shared/tesvik/istisna/gumruk/vocabulary.ts';
import type { IncentiveRecord } from '#shared/tesvik/kayit-turleri.ts';
import { KOS_ENDED_STAGES, KOS_FAILED_STAGES } from '#shared/tesvik/kosgeb/codes.ts';
import { TKD_ENDED_STAGES, TKD_FAILED_STAGES } from '#shared/tesvik/tubitak/codes.ts';
import type { Db } from '../../connection.ts';
import * as tables from '../../schema/index.ts';
import { inList } from '../conditions.ts';
import { notOfArchivedProject } from './destek/projects.ts';

type Counted = SQLiteTable & Record<'companyId' | 'status', AnySQLiteColumn<{ data: string }>>;

/** Whether a duty to invest is fulfilled tells `unfulfilledDuties`. */
type CountedRecord = Exclude<IncentiveRecord, 'fon'>;

const TABLES: Readonly<Record<CountedRecord, Counted>> = {
  belge: tables.incentiveCertificates,
  diib: tables.diibCertificates,
  proje: tables.destekProjects,
  merkez: tables.argeIndCenters,
  teknokent: tables.tgbRegistrations,
  tubitak: tables.tkdFiles,
  kosgeb: tables.kosFiles,
  gumruk: tables.istisnaGumrukFiles,
  doviz: tables.ddFiles,
};

/** What a completed investment has earned is used in the years after. */
const RUNNING = ['aktif', 'acik', 'tamamlandi'];

export const stillOn = (last: AnySQLiteColumn, today: string) => or(isNull(last), gte(last, today));

const {
  argeIndCenters: centers,
  argeIndCenterEvents: steps,
  incentiveCertificates: certificates,
  incentiveEvents,
  kvCertificateTerms: terms,
} = tables;
/** As `cancellationDay` tells it of a whole file. */
const cancelledOn = sql`coalesce(${centers.cancelledOn}, (select max(${steps.eventDate}) from ${steps}
  where ${steps.centerId} = ${centers.id} and ${steps.eventKind} = 'iptal' and ${steps.completed} and ${steps.status} = 'aktif'))`;

/** What has ended stays on record, and no longer says what the company is or does. */
export const GOES_ON = {
  belge: (today) =>
    and(
      sql`not exists (select 1 from ${incentiveEvents} where ${incentiveEvents.certificateId} = ${certificates.id}
        and ${incentiveEvents.status} = 'aktif' and ${incentiveEvents.eventDate} <= ${today}
        and ${inList(incentiveEvents.kind, ['iptal_karari', 'devir'])})`,
      sql`not exists (select 1 from ${terms} where ${terms.certificateId} = ${certificates.id}
        and ${terms.status} = 'aktif' and ${terms.transferDate} <= ${today})`,
    ),
  merkez: (today) =>
    and(
      ne(centers.filePhase, 'iptal'),
      sql`(${cancelledOn} is null or ${cancelledOn} > ${today} or ${centers.certificateDate} > ${cancelledOn})`,
    ),
  teknokent: (today) =>
    and(
      stillOn(tables.tgbRegistrations.exitDate, today),
      stillOn(tables.tgbRegistrations.cancelDate, today),
      notOfArchivedProject(tables.tgbRegistrations.projectId),
    ),
  proje: () => notInArray(tables.destekProjects.phase, ['tamamlandi', 'iptal_edildi']),
  tubitak: () =>
    and(
      notInArray(tables.tkdFiles.stage, [...TKD_FAILED_STAGES, ...TKD_ENDED_STAGES]),
      notOfArchivedProject(tables.tkdFiles.projectId),
    ),
  kosgeb: () => notInArray(tables.kosFiles.stage, [...KOS_FAILED_STAGES, ...KOS_ENDED_STAGES]),
  gumruk: () => notInArray(tables.istisnaGumrukFiles.fileStatus, [...GUMRUK_ENDED_STATUSES]),
} satisfies Partial<Record<CountedRecord, (today: string) => SQL | undefined>>;

const { tgbRegistrations: zone } = tables;
/** Until the year's exemption is declared, a project whose term is over still says what the company is. It runs no more. */
const RUNS: Partial<Record<CountedRecord, (today: string) => SQL | undefined>> = {
  ...GOES_ON,
  teknokent: (today) =>
    and(
      eq(zone.stage, 'kabul_edildi'),
      sql`coalesce(${zone.extendedEndDate}, ${zone.plannedEndDate}, ${today}) >= ${today}`,
      GOES_ON.teknokent(today),
    ),
};

/** How many records of the kind these companies have that go on and are neither closed nor archived. */
export function countRunningIncentives(
  db: Db,
  kind: CountedRecord,
  { companyIds, today }: { companyIds: readonly string[]; today: string },
): number {
  const { companyId, status } = TABLES[kind];
  const found = db
    .select({ records: count() })
    .from(TABLES[kind])
    .where(and(inList(companyId, companyIds), inList(status, RUNNING), RUNS[kind]?.(today)))
    .get();
  return found?.records ?? 0;
}
