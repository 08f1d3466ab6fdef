import type { Doubted } from '../../data/repeated.ts';
import { addMonthsIso } from '../../dates/add-months.ts';
import { addDays } from '../../dates/iso-date.ts';
import { findRate, type RateLookup, type RateTableRow } from '../../kur/rate-lookup.ts';
import { combineRatio } from '../../money/combine.ts';
import { Decimal, toMoney, toRatio, ZERO } from '../../money/decimal.ts';
import { estimated, type Figure, figure, missing, partial } from '../../money/figure.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { FULL_YEAR_MONTHS } from '../../sirket/periods/periods.ts';
import { formatDate } from '../../text/dates.ts';
import { formatMoney, formatTRY } from '../../text/display.ts';
import { capitalized } from '../../text/folding.ts';

/** An instalment, or what a loan without a plan pays on one day. */
export interface ScheduleInstallment extends Doubted {
  id: string;
  productLabel: string;
  /** None without a plan. */
  seqNo: number | null;
  dueDate: string;
  currency: string;
  total: Decimal | null;
  principal: Decimal | null;
  interest: Decimal | null;
  /** What nobody has entered of the loan, and so lacks in its total. */
  unknown?: string;
}

interface ScheduleInput {
  /** The period's last day. */
  asOf: string;
  /** As long as the period, so that its earnings and the instalments cover the same time. */
  windowMonths: number;
  installments: readonly ScheduleInstallment[];
  /** What was due by the period's end and hadn't been paid then; it is no part of the schedule. */
  overdue?: readonly { currency: string; amount: Decimal }[];
  rates: readonly RateTableRow[];
  ebitda: Figure;
  financialDebt: Decimal;
  access: { allowed: boolean; reason: string | null };
}

/** An instalment with what one unit of its currency is worth in lira at the period's end. */
interface Priced extends ScheduleInstallment {
  lookup: RateLookup | 'lira' | null;
}

const installmentName = ({ productLabel, seqNo, dueDate }: ScheduleInstallment) =>
  `${productLabel}${seqNo === null ? '' : `, ${seqNo}. taksit`} (${formatDate(dueDate)})`;

/** One part of the instalments in lira; those that lack it or a rate make the sum partial. */
function sumOfPart(
  due: readonly Priced[],
  partOf: (installment: Priced) => Decimal | null,
  holdsInterest = false,
): Figure {
  const sources: SourceRef[] = [];
  const lacking = new Set<string>();
  let total = ZERO;
  for (const installment of due) {
    const { id, lookup, currency, dueDate, seqNo, productLabel, unknown, doubt } = installment;
    const part = partOf(installment);
    if (!lookup) lacking.add(`${currency} kuru`);
    else if (!part || (holdsInterest && unknown))
      lacking.add(unknown ? `${productLabel} ${unknown}` : 'taksit kırılımı');
    if (lookup && part) {
      const amount = lookup === 'lira' ? part : toMoney(part.times(lookup.rate));
      total = total.plus(amount);
      sources.push(
        seqNo === null
          ? src('kayit', id, installmentName(installment), {
              amount,
              date: dueDate,
              doubt,
              table: 'products',
            })
          : src('taksit', id, installmentName(installment), {
              amount,
              date: dueDate,
              doubt,
              table: 'installments',
            }),
      );
    }
  }
  const names = [...lacking];
  if (names.length)
    return sources.length
      ? partial(total, sources, names, 'para')
      : missing(`${capitalized(names.join(', '))} eksik.`, [], names, 'para');
  const notes = [
    due.some(({ lookup }) => lookup !== 'lira' && !lookup?.exact) &&
      'Dönem sonu kuru yerine en yakın önceki kur kullanıldı.',
    // A plan holds its interest; that of other loans follows from their terms.
    holdsInterest &&
      due.some(({ seqNo, interest }) => seqNo === null && interest?.greaterThan(0)) &&
      'Taksitsiz kredilerin faizi, girilen koşullardan tahmin edildi.',
  ].filter((note) => note !== false);
  return notes.length
    ? estimated(total, sources, notes.join(' '), 'para')
    : figure(total, sources, { unit: 'para' });
}

const totalOf = (due: readonly Priced[]) => sumOfPart(due, ({ total }) => total, true);

/** The last day of the schedule: a year after the period, or as long as the period. */
export const scheduleEndOf = (asOf: string, windowMonths: number): string =>
  addMonthsIso(asOf, Math.max(FULL_YEAR_MONTHS, windowMonths));

/** The instalments that fall due after a period, month by month, against what the period earned. */
export function buildDebtSchedule(input: ScheduleInput) {
  const { asOf, windowMonths, installments, rates, ebitda, access } = input;
  const length = Math.max(FULL_YEAR_MONTHS, windowMonths);
  const windowEnd = addMonthsIso(asOf, windowMonths);
  const scheduleEnd = scheduleEndOf(asOf, windowMonths);
  const coming = installments.filter(({ dueDate }) => dueDate > asOf && dueDate <= scheduleEnd);
  const lookups = new Map(
    [...new Set(coming.map(({ currency }) => currency))].map((currency) => [
      currency,
      currency === 'TRY' ? ('lira' as const) : findRate(rates, currency, asOf, { basis: 'ayni_gun' }),
    ]),
  );
  const priced = coming.map((one): Priced => ({ ...one, lookup: lookups.get(one.currency) ?? null }));
  const dueBetween = (from: string, to: string) =>
    priced.filter(({ dueDate }) => dueDate > from && dueDate <= to);

  const overdueNote = overdueNoteOf(input);
  const none = [noInstallmentsReason(input), overdueNote].filter(Boolean).join(' ');
  const reason = access.allowed ? (priced.length ? null : none) : access.reason;
  const windowTotal = reason
    ? missing(reason, [], ['kredi taksit planı'], 'para')
    : totalOf(dueBetween(asOf, windowEnd));
  const months = Array.from({ length: reason ? 0 : length }, (_, index) => {
    const end = addMonthsIso(asOf, index + 1);
    const due = dueBetween(addMonthsIso(asOf, index), end);
    // The months list their own instalments; the running sum would repeat them all.
    const cumulative = { ...totalOf(dueBetween(asOf, end)), sources: [] };
    const earned = { ...ebitda, value: ebitda.value?.times(index + 1).dividedBy(windowMonths) ?? null };
    const coverage = combineRatio(earned, cumulative, 'kat', 'Karşılama');
    return {
      month: end.slice(0, 'yyyy-mm'.length),
      count: due.length,
      principal: sumOfPart(due, ({ principal }) => principal),
      interest: sumOfPart(due, ({ interest }) => interest, true),
      other: sumOfPart(
        due,
        ({ total, principal, interest }) =>
          total && principal && interest && total.minus(principal).minus(interest),
      ),
      total: totalOf(due),
      cumulative,
      cumulativeCoverage: { ...coverage, value: coverage.value && toRatio(coverage.value) },
    };
  });
  return {
    available: !reason,
    reason,
    windowStart: addDays(asOf, 1),
    windowEnd,
    windowTotal,
    months,
    excluded: priced
      .filter(({ lookup }) => !lookup)
      .map(
        (one) =>
          `${installmentName(one)}: ${one.total ? formatMoney(one.total, one.currency) : one.currency}; ${formatDate(asOf)} tarihli ${one.currency} kuru kayıtlı değil.`,
      ),
    installmentCount: priced.length,
    notes: reason ? [] : [...(overdueNote ? [overdueNote] : []), ...notesOf(input, priced)],
    overdueNote,
    debtService: windowTotal.value ? windowTotal : null,
  };
}
export type DebtSchedule = ReturnType<typeof buildDebtSchedule>;

function noInstallmentsReason({ financialDebt }: ScheduleInput): string {
  const debt = financialDebt.gt(0)
    ? ` Bilançoda ${formatTRY(financialDebt)} mali borç var; kredileri vadeleriyle, taksitli olanları planlarıyla Ürün Bazlı Riskler ekranına girin.`
    : '';
  return `Dönem sonunu izleyen bir yılda vadesi gelen kredi ödemesi kayıtlı değil.${debt}`;
}

function overdueNoteOf({ asOf, overdue = [] }: ScheduleInput): string | null {
  const sums = Map.groupBy(overdue, ({ currency }) => currency);
  const named = [...sums].map(([currency, own]) =>
    formatMoney(Decimal.sum(ZERO, ...own.map(({ amount }) => amount)), currency),
  );
  return named.length
    ? `Vadesi ${formatDate(asOf)} gününe kadar dolmuş ve o gün ödenmemiş ${named.join(' + ')} kredi borcu, borç servisine ve karşılama oranına girmez.`
    : null;
}

const notesOf = ({ asOf, windowMonths }: ScheduleInput, priced: readonly Priced[]): string[] => [
  `Borç servisi, dönem sonunu izleyen ${windowMonths} ayda vadesi gelen taksitlerin ve taksitsiz kredilerin tahmini faizleriyle toplamıdır; sonradan ödenmiş olanlar da sayılır, kapanmış krediden yalnız ödenen tutar. Dönem sonundan sonra kullanılan kredilerden yalnız taksitli olanlar ve aynı bankada eski kredinin yerine geçenler sayılır; yeni krediyle kapatılan anapara ayrıca eklenmez.`,
  'Birikimli karşılama, dönemin aylık ortalama FAVÖK’ünün sürdüğünü varsayar.',
  ...(priced.some(({ lookup }) => lookup !== 'lira')
    ? [`Döviz taksitleri ${formatDate(asOf)} tarihli döviz satış kuruyla çevrildi.`]
    : []),
];

/** The amounts of a month in the order of their columns. */
export const DEBT_MONTH_AMOUNTS = [
  ['principal', 'Anapara'],
  ['interest', 'Faiz'],
  ['other', 'Komisyon ve diğer'],
  ['total', 'Toplam'],
  ['cumulative', 'Birikimli'],
] as const;
