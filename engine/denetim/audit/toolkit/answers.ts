import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { daysBetween } from '#shared/dates/iso-date.ts';
import { monthOf, monthRange } from '#shared/dates/months.ts';
import type { AuditInputKind } from '#shared/denetim/audit/inputs.ts';
import { AUDIT_DAYS_PER_MONTH } from '#shared/denetim/audit/method.ts';
import { D, type Decimal } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import type { RelatedParty, VatMonth } from '../input.ts';
import type { Amount } from './books.ts';
import { type AuditEvalContext, need, notComputable, type ScenarioOutcome } from './outcomes.ts';

export const answerSources = ({ input }: AuditEvalContext, ...kinds: AuditInputKind[]): SourceRef[] =>
  kinds.flatMap((kind) => input.answerSources[kind] ?? []);

/** An answered amount with its source; none when it was left empty. */
export const answered = (
  ctx: AuditEvalContext,
  kind: AuditInputKind,
  minor: number | null | undefined,
): Amount | null =>
  typeof minor === 'number' ? { value: fromMinor(minor), sources: answerSources(ctx, kind) } : null;

export interface PeriodVat {
  months: readonly VatMonth[];
  /** Months of the period for which nothing was entered. */
  absent: readonly string[];
  sources: readonly SourceRef[];
}

export const periodKdv = (ctx: AuditEvalContext): PeriodVat | ScenarioOutcome =>
  kdvSince(ctx, ctx.input.period.startDate);

/** Of the months whose turnovers the trial balance tells. */
export const turnoverKdv = (ctx: AuditEvalContext): PeriodVat | ScenarioOutcome =>
  kdvSince(ctx, ctx.input.period.turnoversFrom);

function kdvSince(ctx: AuditEvalContext, startDate: string): PeriodVat | ScenarioOutcome {
  const { period, answers } = ctx.input;
  const wanted = monthRange(monthOf(startDate), monthOf(period.endDate));
  const months = (answers.kdv ?? []).filter(({ covers }) => covers.every((month) => wanted.includes(month)));
  if (!months.length) return need('kdv_beyan');
  const covered = months.flatMap(({ covers }) => covers);
  return {
    months,
    absent: wanted.filter((month) => !covered.includes(month)),
    sources: answerSources(ctx, 'kdv_beyan'),
  };
}

export const monthCount = (months: readonly VatMonth[]): number =>
  months.flatMap(({ covers }) => covers).length;

export type VatField = Extract<keyof VatMonth, `${string}Minor`>;

export function kdvSum(
  { months, sources }: PeriodVat,
  field: VatField,
): Amount & { months: number; missingMonths: string[] } {
  const known = months.filter((month) => month[field] !== null);
  return {
    value: sumOf(known, (month) => fromMinor(month[field] ?? 0)),
    sources,
    months: monthCount(known),
    missingMonths: months.filter((month) => month[field] === null).map(({ month }) => month),
  };
}

/** A sum that is compared with the whole period's books lacks the months that were never entered, too. */
export function wholePeriodSum(vat: PeriodVat, field: VatField): ReturnType<typeof kdvSum> {
  const sum = kdvSum(vat, field);
  return { ...sum, missingMonths: [...sum.missingMonths, ...vat.absent].sort() };
}

/** The months that the sums lack, each once; empty when they lack none. */
export const lacking = (...sums: readonly { missingMonths: readonly string[] }[]): string =>
  [...new Set(sums.flatMap(({ missingMonths }) => missingMonths))].join(', ');

export const requireRelated = ({ input: { answers } }: AuditEvalContext) =>
  answers.iliskili ? { rows: answers.iliskili } : need('iliskili');

export const isTrade = ({ direction }: Pick<RelatedParty, 'direction'>): boolean =>
  direction === 'alis' || direction === 'satis';

/** The list is kept by the year, whose purchases and sales can't be set against those of a part of it. */
export const tradeOfWholeYear = (
  { input: { period } }: AuditEvalContext,
  rows: readonly RelatedParty[],
): ScenarioOutcome | null =>
  period.partLabel !== null && rows.some(isTrade)
    ? notComputable(
        'İlişkili kişilerle alış ve satışlar yılın tamamı için girilir; ara dönemin satışlarıyla karşılaştırılmaz.',
      )
    : null;

export const relatedSum = (
  ctx: AuditEvalContext,
  rows: readonly RelatedParty[],
  label = 'İlişkili kişi',
): Amount => ({
  value: sumOf(rows, ({ amountMinor }) => fromMinor(amountMinor)),
  sources: [
    ...answerSources(ctx, 'iliskili'),
    ...rows.map(({ id, name, amountMinor }) =>
      src('girdi', id, `${label}: ${name}`, { amount: fromMinor(amountMinor) }),
    ),
  ],
});

/** Taken from the ledger, without any mark of the user's. */
export const sistemListesiBilgisiz = (rows: readonly RelatedParty[]): boolean =>
  rows.length > 0 &&
  rows.every(
    (row) =>
      row.fromSystem &&
      !row.abroad &&
      row.documented === 'bilinmiyor' &&
      row.interestCharged === 'bilinmiyor' &&
      row.priceDeviation === null,
  );

/** Whole months; none for a date that can't be read or lies after the end. */
export function ageInMonths(from: string, to: string): Decimal | null {
  const days = daysBetween(from, to);
  return days === null || days < 0 ? null : D(days).div(AUDIT_DAYS_PER_MONTH.value).floor();
}
