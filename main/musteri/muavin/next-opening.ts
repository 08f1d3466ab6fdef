import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { type ChosenLedger, muavinUntil } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { standingBalances } from '../../db/stores/belge/standing-balances.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { customersOfCodes } from './entries.ts';

/** Tells of one code or of all why a year's last balances are doubted. */
type Doubt = (code?: string) => string | null;

/**
 * What was booked in a year after its ledger had been loaded stands in the next year's opening alone; what was booked after
 * the opening, in the old year's ledger alone.
 */
export function* nextOpeningDoubt(
  db: Db,
  { currency, basis, detail }: ChosenLedger,
  {
    companyId,
    accountPrefix,
    asOf: lastDay,
    apart,
  }: { companyId: string; accountPrefix: string; asOf: string; apart?: boolean },
): Steps<Doubt> {
  const asOf = addDays(lastDay, 1);
  const none = () => null;
  const isReadAlone = basis === detail.batch.id;
  if (isReadAlone || companyYears(db, companyId).fiscalYearAt(asOf).startDate !== asOf) return none;
  const next = yield* muavinUntil(db, { companyId, accountPrefix, asOf, currency });
  if (next.durum === 'eksik') return none;
  if (!next.muavin.partiler.some(({ batch }) => (batch.periodStart ?? '') >= asOf)) return none;
  const { openedOtherwise } = yield* standingBalances(db, next.muavin, {
    companyId,
    accountPrefix,
    asOf,
    apart,
    customersOn: customersOfCodes(db, companyId),
  });
  return (code) => {
    const found = openedOtherwise(code);
    return (
      found &&
      `Yeni yılın açılışı bu bakiyeyle uyuşmuyor (${found}). Muavin yüklendikten sonra eski yıla fiş girildiyse eski yılı yeniden yükleyin; girilmediyse eski olan açılıştır: açılış fişi varsa muhasebe programında yenileyin, sonra yeni yılı yeniden yükleyin.`
    );
  };
}
