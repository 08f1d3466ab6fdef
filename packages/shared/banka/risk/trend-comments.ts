/*
 * Puts the monthly risks into Turkish sentences, one line for each currency. grandTotals picks a
 * currency's overall row and attaches the sentences on amounts outside the schedule;
 * monthlyTrendComments puts the sentences on the load before them and drops those that don't
 * apply. Guarantees stay out of the load, since their end calls for no payment. An unreadable
 * amount counts as zero in the sums, so the closing sentence on partial data is what tells the
 * reader of it.
 */
import type { MonthlyRiskRow, MonthlyRisks } from '../../contracts/banka/risk.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import { formatMonth } from '../../text/dates.ts';
import { formatMoney, readDecimal } from '../../text/display.ts';
import { isSeparatePaymentProduct } from '../kredi/product-types.ts';
import { TOTAL_NAMES } from './monthly-report.ts';

/**
 * The order is fixed by loadSentences, which takes the comparison of first and second half plus
 * one as the index: -1 gives the first sentence, 0 the second and 1 the third.
 */
const BALANCE_SENTENCES = [
  'Vadeler seçilen dönemin ikinci yarısında yoğunlaşıyor; yenileme ve geri ödeme planını o aylar için önceden hazırlayın.',
  'Vadeler seçilen dönemin iki yarısına dengeli dağılıyor.',
  'Vadeler seçilen dönemin ilk yarısında yoğunlaşıyor; yakın aylarda geri ödeme için daha fazla nakit gerekir.',
];

type Risks = MonthlyRisks['currencies'][number];

/** At the end of a guarantee nothing is to be paid. */
const isGuarantee = ({ name }: MonthlyRiskRow) => isSeparatePaymentProduct({ productType: name });

function loadSentences({ currency, native: { groups } }: Risks, months: readonly string[]): string[] {
  const debts = groups.filter((group) => !isGuarantee(group));
  // Stays in step with "months", so an index in one serves for the other.
  const amounts = months.map((month) =>
    Decimal.sum(ZERO, ...debts.map((row) => readDecimal(row.months[month]?.value) ?? ZERO)),
  );
  // The leading zero gives a result even when there are no months, and the check below then
  // returns before a peak is looked for.
  const highest = Decimal.max(ZERO, ...amounts);
  if (highest.isZero()) return ['Seçilen aylarda planlı vade görünmüyor.'];
  // The first match wins, so of two equally high months the earlier one is named.
  const peak = months[amounts.findIndex((amount) => amount.equals(highest))];
  // With an odd number the middle month goes to the first half: five months split into three and
  // two.
  const middle = Math.ceil(months.length / 2);
  const lean = Decimal.sum(ZERO, ...amounts.slice(0, middle)).comparedTo(
    Decimal.sum(ZERO, ...amounts.slice(middle)),
  );
  return [
    `En yüksek vade yükü ${formatMonth(peak)} ayındadır (${formatMoney(highest, currency)}).`,
    BALANCE_SENTENCES[lean + 1] ?? '',
  ];
}

/** What is past due, the guarantees that have expired, for which nothing was to be paid, and what has no date. */
function unscheduledSentences({
  currency,
  native: { groups },
}: Risks): Record<'expired' | 'lapsed' | 'pending', string | null> {
  const { guarantees = [], debts = [] } = Object.groupBy(groups, (group) =>
    isGuarantee(group) ? 'guarantees' : 'debts',
  );
  // Gives null unless the sum is above zero, and the sentences built with && then become null as
  // well.
  const amountOf = (rows: readonly MonthlyRiskRow[], key: 'expired' | 'pending') => {
    const sum = Decimal.sum(ZERO, ...rows.map((row) => readDecimal(row[key].value) ?? ZERO));
    return sum.greaterThan(0) ? formatMoney(sum, currency) : null;
  };
  // The same column means different things: for debts it is money overdue, for guarantees a term
  // that has run out.
  const [late, lapsed] = [amountOf(debts, 'expired'), amountOf(guarantees, 'expired')];
  // Debts and guarantees together, as either needs a date before it can be placed in a month.
  const undated = amountOf(groups, 'pending');
  return {
    expired:
      late &&
      `Vadesi geçmiş ${late} risk görünüyor; ödeme veya kapatma kayıtlarını banka ekstresiyle karşılaştırıp güncelleyin.`,
    lapsed:
      lapsed &&
      `Süresi dolmuş ${lapsed} gayrinakdi ürün görünüyor; bankaya iade edildiyse ürünü kapatın, uzatıldıysa vadeyi düzeltin.`,
    pending:
      undated &&
      `${undated} riskin vadesi eksik olduğu için aylara dağıtılamadı; ürün kayıtlarında vade veya taksit planını tamamlayın.`,
  };
}

/**
 * A currency without an overall row drops out, and so has no comment.
 */
export const grandTotals = ({ currencies }: MonthlyRisks) =>
  currencies.flatMap((risks) =>
    risks.native.totals
      .filter(({ name }) => name === TOTAL_NAMES.all)
      .map((total) => ({ currency: risks.currency, total, risks, unscheduled: unscheduledSentences(risks) })),
  );

/** A line for each currency. */
export const monthlyTrendComments = (risks: MonthlyRisks): string[] =>
  grandTotals(risks).map(({ currency, total, risks: own, unscheduled: { expired, lapsed, pending } }) => {
    // A month without an amount is one in which nothing falls due; what is unknown also makes the sum of all partial.
    const partial =
      total.scheduled.status === 'kismi' ||
      risks.months.some((month) => total.months[month] && total.months[month].status !== 'kesin');
    // False when the data is complete; the filter below removes it along with the nulls.
    const limited = partial && 'Bazı aylarda tutar bilgi beklediği için yorum eldeki verilerle sınırlıdır.';
    return `${currency}: ${[...loadSentences(own, risks.months), expired, lapsed, pending, limited].filter(Boolean).join(' ')}`;
  });
