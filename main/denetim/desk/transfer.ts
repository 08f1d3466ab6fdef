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
import type { Db } from '../../db/connection.ts';
import type { FindingRow } from '../../db/stores/bulgu/findings.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { findFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { findTasks } from '../../db/stores/takvim/tasks.ts';

/** The names that stand beside some findings, each table read once for all of them. */
export function namesFor(db: Db, rows: readonly Pick<FindingRow, 'companyId' | 'periodId' | 'taskId'>[]) {
  const idsOf = (key: 'companyId' | 'periodId' | 'taskId') => [
    ...new Set(rows.flatMap((row) => row[key] ?? [])),
  ];
  const companies = listCompanies(db, { companyIds: idsOf('companyId'), includeArchived: true });
  return {
    companies: new Map(companies.map(({ id, name }) => [id, name])),
    periods: new Map(findFiscalPeriods(db, idsOf('periodId')).map(({ id, label }) => [id, label])),
    tasks: new Map(findTasks(db, idsOf('taskId')).map((task) => [task.id, task])),
  };
}

/** A restored backup may hold words that this version doesn't know. */
const oneOf = <Word extends string>(words: readonly Word[], stored: string, otherwise: Word): Word =>
  words.find((word) => word === stored) ?? otherwise;

export const severityOf = (stored: string) => oneOf(BULGU_ONEMLERI, stored, 'bilgi');

export function toBulgu(row: FindingRow, names: ReturnType<typeof namesFor>): Bulgu {
  const sourceType = oneOf(BULGU_KAYNAK_TURLERI, row.sourceType, 'genel');
  const group = oneOf(BULGU_TUR_GRUPLARI, row.groupCode, 'mali_durum');
  const severity = severityOf(row.severity);
  const status = oneOf(BULGU_DURUMLARI, row.status, 'acik');
  const task = names.tasks.get(row.taskId ?? '');
  return {
    ...row,
    sourceType,
    group,
    severity,
    status,
    companyName: names.companies.get(row.companyId ?? '') ?? null,
    periodLabel: names.periods.get(row.periodId ?? '') ?? null,
    sourceTypeLabel: BULGU_KAYNAK_ADLARI[sourceType] ?? sourceType,
    groupLabel: BULGU_TUR_GRUBU_ADLARI[group] ?? group,
    severityLabel: BULGU_ONEM_ADLARI[severity] ?? severity,
    statusLabel: BULGU_DURUM_ADLARI[status],
    kaynakEtiketi: bulguKaynakEtiketi(row.sourceRef),
    figures: bulguFiguresSchema.catch([]).parse(JSON.parse(row.figuresJson)),
    gorev: task ? { id: task.id, status: task.status } : null,
  };
}
