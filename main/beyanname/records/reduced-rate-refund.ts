// VAT that a year's sales at a reduced rate left over may be asked back in the next year's returns up to November's
// (KDVK md. 29/2, KDV Genel Uygulama Tebliği III/B-3.1).
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { monthRange } from '#shared/dates/months.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { lawDayOf } from '#shared/parametre/tax-year.ts';
import { parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { warningLimit } from '#shared/parametre/warning-limit.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { beyanEdilenKdvDevri } from './carried-vat.ts';

/** Some sales may be exempt, or their VAT withheld: only a much lower rate speaks of reduced ones. */
const MUCH_LOWER = 0.75;

/** Tells in each month that may ask for it, until one has; nothing where less grew than the law leaves out. */
export function reducedRateRefund(db: Db, companyId: string, month: string): string | null {
  const [ofYear = '', ofMonth = ''] = month.split('-');
  const year = Number(ofYear) - 1;
  if (!year || ofMonth === '12' || ofMonth === 'Q4') return null;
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
    ofThat(year).reduce((sum, row) => sum.plus(storedTotals(row)[key] ?? 0), ZERO),
  );
  const isReduced = base && tax?.gt(0) && tax.lt(base.times(rate).times(MUCH_LOWER));
  return isReduced && grown.gt(leftOut.value)
    ? `Devreden KDV ${year} yılında en az ${formatTRY(grown)} arttı ve satışlarda indirimli oran görünüyor: indirimli orandan kalan KDV’nin ${leftOut.remark ? 'yılın sınırını' : `${formatTRY(leftOut.value)} tutarını`} aşan kısmı en geç Kasım ${year + 1} beyannamesinde iade istenebilir (KDVK md. 29/2). Tutarı KDV İade Analizi ile hesaplayın.${leftOut.remark ? ` ${leftOut.remark}` : ''}`
    : null;
}
