/*
 * Turns stored findings into the objects the contract promises. It works in two passes:
 * besideFindings gathers the companies, periods, tasks and runs that a set of rows refers to, and
 * toBulgu then builds each finding from its row and those maps without reading the database again.
 * Stored words are checked against the known ones on the way, so labels are looked up for a known
 * word.
 */
import {
  BULGU_DURUM_ADLARI,
  BULGU_DURUMLARI,
  BULGU_KAYNAK_ADLARI,
  BULGU_ONEM_ADLARI,
  BULGU_ONEMLERI,
  BULGU_TUR_GRUBU_ADLARI,
  bulguKaynakEtiketi,
} from '#shared/bulgu/labels.ts';
import { BULGU_KAYNAK_TURLERI, BULGU_TUR_GRUPLARI } from '#shared/bulgu/sources.ts';
import { type Bulgu, bulguFiguresSchema } from '#shared/contracts/denetim/bulgu.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { outdatedByBooks } from '../../analiz/runs/awaited-books.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { analysisRuns } from '../../db/schema/index.ts';
import type { FindingRow } from '../../db/stores/bulgu/findings.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { findFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { findTasks } from '../../db/stores/takvim/tasks.ts';

type Reference = 'companyId' | 'periodId' | 'taskId' | 'runId';

/** What stands beside some findings, each record read once for all of them. */
export function besideFindings(db: Db, rows: readonly Pick<FindingRow, Reference>[]) {
  // Null references are dropped and repeated ones merged: ten findings of one company and one run
  // ask for one company and one run.
  const idsOf = (key: Reference) => [...new Set(rows.flatMap((row) => row[key] ?? []))];
  // Archived companies are included so that their findings keep a company name.
  const companies = listCompanies(db, { companyIds: idsOf('companyId'), includeArchived: true });
  return {
    companies: new Map(companies.map(({ id, name }) => [id, name])),
    periods: new Map(findFiscalPeriods(db, idsOf('periodId')).map(({ id, label }) => [id, label])),
    tasks: new Map(findTasks(db, idsOf('taskId')).map((task) => [task.id, task])),
    /** Why the figures of an analysis may be others by now. */
    outdated: new Map(
      idsOf('runId').map((id) => {
        // Looks up each run by itself; a run that no longer exists gives null, so no reason is
        // attached to its figures.
        const run = findById({ db }, analysisRuns, id);
        return [id, run ? outdatedByBooks(db, run) : null];
      }),
    ),
  };
}

/** A restored backup may hold words that this version doesn't know. */
const oneOf = <Word extends string>(words: readonly Word[], stored: string, otherwise: Word): Word =>
  words.find((word) => word === stored) ?? otherwise;

/**
 * Shared with the summary and with task creation, so a severity that isn't known counts, shows and
 * sets due dates as 'bilgi' everywhere.
 */
export const severityOf = (stored: string) => oneOf(BULGU_ONEMLERI, stored, 'bilgi');

/**
 * The row must be among those given to besideFindings. Otherwise its names come out as null and
 * its task as absent, with no error.
 */
export function toBulgu(row: FindingRow, beside: ReturnType<typeof besideFindings>): Bulgu {
  const sourceType = oneOf(BULGU_KAYNAK_TURLERI, row.sourceType, 'genel');
  const group = oneOf(BULGU_TUR_GRUPLARI, row.groupCode, 'mali_durum');
  const severity = severityOf(row.severity);
  const status = oneOf(BULGU_DURUMLARI, row.status, 'acik');
  const task = beside.tasks.get(row.taskId ?? '');
  const outdated = beside.outdated.get(row.runId ?? '');
  // The row is spread first so that the checked words replace the stored ones of the same name.
  // Figures that don't fit the schema become an empty list instead of failing the whole finding.
  return {
    ...row,
    sourceType,
    group,
    severity,
    status,
    companyName: beside.companies.get(row.companyId ?? '') ?? null,
    periodLabel: beside.periods.get(row.periodId ?? '') ?? null,
    sourceTypeLabel: BULGU_KAYNAK_ADLARI[sourceType] ?? sourceType,
    groupLabel: BULGU_TUR_GRUBU_ADLARI[group] ?? group,
    severityLabel: BULGU_ONEM_ADLARI[severity] ?? severity,
    statusLabel: BULGU_DURUM_ADLARI[status],
    kaynakEtiketi: bulguKaynakEtiketi(row.sourceRef),
    figures: bulguFiguresSchema
      .catch([])
      .parse(JSON.parse(row.figuresJson))
      .map(({ label, figure }) => ({ label, figure: settledFigure(figure, outdated) })),
    gorev: task ? { id: task.id, status: task.status } : null,
  };
}
