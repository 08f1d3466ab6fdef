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
import { findById } from '../../db/history/save.ts';
import { tasks } from '../../db/schema/index.ts';
import type { FindingRow } from '../../db/stores/bulgu/findings.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';

function readOnce<Value>(read: (id: string) => Value | undefined) {
  const known = new Map<string, Value | null>();
  return (id: string | null): Value | null => {
    if (id === null) return null;
    if (!known.has(id)) known.set(id, read(id) ?? null);
    return known.get(id) ?? null;
  };
}

/** A page of findings reads each company, period and task once. */
export const lookups = (db: Db) => ({
  company: readOnce((id) => getCompany(db, id)?.name),
  period: readOnce((id) => getFiscalPeriod(db, id)?.label),
  task: readOnce((id) => findById({ db }, tasks, id)),
});

/** A restored backup may hold words that this version doesn't know. */
const oneOf = <Word extends string>(words: readonly Word[], stored: string, otherwise: Word): Word =>
  words.find((word) => word === stored) ?? otherwise;

export const severityOf = (stored: string) => oneOf(BULGU_ONEMLERI, stored, 'bilgi');

export function toBulgu(row: FindingRow, names: ReturnType<typeof lookups>): Bulgu {
  const sourceType = oneOf(BULGU_KAYNAK_TURLERI, row.sourceType, 'genel');
  const group = oneOf(BULGU_TUR_GRUPLARI, row.groupCode, 'mali_durum');
  const severity = severityOf(row.severity);
  const status = oneOf(BULGU_DURUMLARI, row.status, 'acik');
  const task = names.task(row.taskId);
  return {
    ...row,
    ...{ sourceType, group, severity, status },
    companyName: names.company(row.companyId),
    periodLabel: names.period(row.periodId),
    sourceTypeLabel: BULGU_KAYNAK_ADLARI[sourceType] ?? sourceType,
    groupLabel: BULGU_TUR_GRUBU_ADLARI[group] ?? group,
    severityLabel: BULGU_ONEM_ADLARI[severity] ?? severity,
    statusLabel: BULGU_DURUM_ADLARI[status],
    kaynakEtiketi: bulguKaynakEtiketi(row.sourceRef),
    figures: bulguFiguresSchema.catch([]).parse(JSON.parse(row.figuresJson)),
    gorev: task && { id: task.id, status: task.status },
  };
}
