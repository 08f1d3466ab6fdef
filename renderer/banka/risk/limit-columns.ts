/*
 * Builds the limit list's columns from the shared list of amounts, so an amount added there gains
 * a column here.
 */
import { columnsOf } from '#kit/table/columns-of.tsx';
import { LIMIT_SOURCE_LABELS } from '#shared/banka/kayit/vocabulary.ts';
import { LIMIT_AMOUNTS } from '#shared/banka/limit/thresholds.ts';
import type { BankLimit } from '#shared/contracts/banka/limits.ts';

const column = columnsOf<BankLimit>((limit) => limit.currency);
/**
 * Object.groupBy omits a group that received nothing, hence the empty defaults. A field such as
 * totalLimitMinor falls into own; the rest give way.
 */
const { own = [], others = [] } = Object.groupBy(LIMIT_AMOUNTS, ([field]) =>
  field.startsWith('total') ? 'own' : 'others',
);

export const LIMIT_COLUMNS = [
  column.date('Rapor tarihi', (limit) => limit.reportDate),
  ...own.map(([field, label]) => column.money(label, (limit) => limit[field])),
  ...others.map(([field, label]) => column.money(label, (limit) => limit[field], { givesWay: true })),
  column.text('Kaynak', (limit) => LIMIT_SOURCE_LABELS[limit.source]),
  column.currency(),
];
