import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { type ChosenLedger, muavinUntil } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { listLedgerBatches } from '../../db/stores/belge/ledger-batches.ts';
import { standingBalances } from '../../db/stores/belge/standing-balances.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { customersOfCodes } from './entries.ts';

/** Tells of one code or of all why a year's last balances are doubted. */
type Doubt = (code?: string) => string | null;

/** The day on which the next ledger begins, which may open with what this one has left, where no other holds the days between. */
export function nextOpeningDay(
  db: Db,
  { companyId, currency, lastDay }: { companyId: string; currency: string; lastDay: string },
): string | null {
  const next = addDays(lastDay, 1);
  const begins = listLedgerBatches(db, { companyIds: [companyId], kind: 'muavin' })
    .filter(({ batch }) => batch.currency === currency && (batch.periodEnd ?? '') > lastDay)
    .map(({ batch }) => batch.periodStart ?? '')
    .sort();
  const [first = ''] = begins.includes(next) ? [next] : begins;
  return first > lastDay && monthOf(first) === monthOf(next) ? first : null;
}

/**
 * What was booked in a month or a year after its ledger had been loaded stands in the next one's opening alone; what was
 * booked after a year's opening, in the old year's ledger alone.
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
  const none = () => null;
  const isReadAlone = basis === detail.batch.id;
  const asOf = isReadAlone ? null : nextOpeningDay(db, { companyId, currency, lastDay });
  if (!asOf) return none;
  const next = yield* muavinUntil(db, { companyId, accountPrefix, asOf, currency });
  if (next.durum === 'eksik') return none;
  const { openedOtherwise } = yield* standingBalances(db, next.muavin, {
    companyId,
    accountPrefix,
    asOf,
    apart,
    customersOn: customersOfCodes(db, companyId),
  });
  const isNewYear = companyYears(db, companyId).fiscalYearAt(asOf).startDate > lastDay;
  return (code) => {
    const found = openedOtherwise(code);
    if (!found) return null;
    return isNewYear
      ? `Yeni yılın açılışı bu bakiyeyle uyuşmuyor (${found}). Muavin yüklendikten sonra eski yıla fiş girildiyse eski yılı yeniden yükleyin; girilmediyse eski olan açılıştır: açılış fişi varsa muhasebe programında yenileyin, sonra yeni yılı yeniden yükleyin.`
      : `Sonraki muavinin devri bu bakiyeyle uyuşmuyor (${found}). Muavin yüklendikten sonra fiş girildiyse yeniden yükleyin.`;
  };
}
