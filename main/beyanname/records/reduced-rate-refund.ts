// VAT that a year's sales at a reduced rate left over may be asked back in the next year's returns up to November's
// (KDVK md. 29/2, KDV Genel Uygulama Tebliği III/B-3.1). What exports have borne is given back whole, in any month until the
// end of the second year (KDVK md. 11/1-a, 32).
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { monthOf, monthRange } from '#shared/dates/months.ts';
import { Decimal, ONE, ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { lawDayOf } from '#shared/parametre/tax-year.ts';
import { parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { warningLimit } from '#shared/parametre/warning-limit.ts';
import { formatTRY } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { isNoSaleForVat } from '#shared/vergi/kdv/no-sale.ts';
import type { Db } from '../../db/connection.ts';
import { latestRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { mizanSatirlari } from '../../vergi/girdiler/analysis.ts';
import { isSoldAbroad } from '../../vergi/girdiler/services-abroad.ts';
import { beyanEdilenKdvDevri } from './carried-vat.ts';

/** Some sales may be exempt, or their VAT withheld: only a much lower rate speaks of reduced ones. */
const MUCH_LOWER = 0.75;

/** A year's sales abroad; less than all where its books end sooner, null without any. */
function soldAbroadIn(db: Db, companyId: string, year: number): { sold: Decimal; isWhole: boolean } | null {
  const [first, last] = [`${year}-01`, `${year}-12`];
  const run = listFiscalPeriods(db, companyId)
    .filter(({ startDate, endDate }) => monthOf(startDate) >= first && monthOf(endDate) <= last)
    .toSorted((one, other) => (one.endDate > other.endDate ? -1 : 1))
    .flatMap(({ id }) => latestRunRef(db, companyId, id) ?? [])[0];
  const books = run && mizanSatirlari(db, companyId, ['60'], { runId: run.id });
  if (!books) return null;
  const abroad = books.satirlar.filter(
    (line) =>
      isSoldAbroad(line) &&
      !FOR_EXPORT.test(foldChars(line.ad)) &&
      !isNoSaleForVat({ accountCode: line.kod, accountName: line.ad }),
  );
  return {
    sold: topla(abroad.map(({ alacak, net }) => Decimal.max(alacak, net.negated()))),
    isWhole: monthOf(books.run.periodStart) <= first && monthOf(books.run.periodEnd) >= last,
  };
}

/** Goods that their buyer exports bear VAT, which is deferred. */
const FOR_EXPORT = /\bihrac\w* kayit/;

/** Tells in each month that may ask for it, until one has; nothing where less grew than the law leaves out. */
export function reducedRateRefund(db: Db, companyId: string, month: string): string | null {
  const [ofYear = '', ofMonth = ''] = month.split('-');
  const year = Number(ofYear) - 1;
  if (!year) return null;
  const isTooLate = ofMonth === '12' || ofMonth === 'Q4';
  const filed = listDeclarations(db, { companyId, kinds: ['kdv1'], statuses: ['verildi'] });
  const ofThat = (name: number) => filed.filter(({ periodLabel }) => periodLabel.startsWith(`${name}-`));
  if (ofThat(year + 1).some((row) => storedTotals(row).iadeMinor)) return null;
  const carriedInto = (first: string) => beyanEdilenKdvDevri(db, companyId, `${first}-01`)?.devreden ?? null;
  const left = carriedInto(`${year + 1}-01`);
  // Without the year before, its first return tells the least that had come.
  let began: Decimal | null = null;
  for (const first of monthRange(`${year}-01`, `${year}-12`)) began ??= carriedInto(first);
  const { set } = legalParameterSet(db);
  const leftOut = warningLimit(set, 'KDV_IADE_ALT_SINIRI', lawDayOf(year));
  const rate = parameterDecimal(resolveParameter(set, 'KDV_ORANI_GENEL', lawDayOf(year)));
  if (!left || !began || !leftOut || !rate) return null;
  const grown = left.minus(began);
  const [base, tax] = (['matrahMinor', 'hesaplananMinor'] as const).map((key) =>
    ofThat(year).reduce((sum, row) => sum.plus(fromMinor(storedTotals(row)[key] ?? 0)), ZERO),
  );
  if (!base || !tax) return null;
  const abroad = soldAbroadIn(db, companyId, year);
  const isReducedOf = (sales: Decimal) => tax.gt(0) && tax.lt(sales.times(rate).times(MUCH_LOWER));
  // Some enter the exports among what was taxed, others don't: no rate is higher than the general one.
  const taxed = base.minus(abroad?.sold ?? ZERO);
  const exported = abroad?.sold.gt(0);
  const isKnown = !exported || abroad?.isWhole;
  const isReduced = isKnown && isReducedOf(taxed.times(rate).plus(ONE).gte(tax) ? taxed : base);
  const grew = `Devreden KDV ${year} yılında en az ${formatTRY(grown)} arttı`;
  const ofExports = `ihracatın yüklendiği KDV, alt sınır olmadan ${year + 2} sonuna kadar her ayın beyannamesinde iade istenebilir (KDVK md. 11/1-a, 32)`;
  const byAnalysis = 'Tutarı KDV İade Analizi ile hesaplayın.';
  if (isReduced && !isTooLate && grown.gt(leftOut.value)) {
    const beside = exported || !abroad?.isWhole ? ` Yurt dışı satış varsa ${ofExports}.` : '';
    return `${grew} ve satışlarda indirimli oran görünüyor: indirimli orandan kalan KDV’nin ${leftOut.remark ? 'yılın sınırını' : `${formatTRY(leftOut.value)} tutarını`} aşan kısmı en geç Kasım ${year + 1} beyannamesinde iade istenebilir (KDVK md. 29/2).${beside} ${byAnalysis}${leftOut.remark ? ` ${leftOut.remark}` : ''}`;
  }
  return exported && grown.gt(0) ? `${grew} ve yurt dışı satış var: ${ofExports}. ${byAnalysis}` : null;
}
