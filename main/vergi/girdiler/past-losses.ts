import type { Steps } from '#shared/data/steps.ts';
import type { Figure } from '#shared/money/figure.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { formatTRY } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { YEARS_OF_LOSS } from '#shared/vergi/past-losses.ts';
import type { LossGround } from '../../beyanname/records/past-losses.ts';
import type { Db } from '../../db/connection.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { namedFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import { incentiveTools } from '../araclar/incentive-tools.ts';
import { analizDegerleri, mizanSatirlariInSteps } from './analysis.ts';
import { corporateResultsBefore, defterZarari } from './book-earnings.ts';
import { declaredTaxes } from './declared.ts';

/** What tells the losses before a year beside the corporate returns. */
export function* lossGround(
  db: Db,
  asked: { companyId: string; year: number; periodId: string | null },
): Steps<LossGround> {
  const exemptMinor = yield* exemptBefore(db, asked.companyId, asked.year);
  return { exemptMinor, bookedYears: yield* corporateResultsBefore(db, asked) };
}

/**
 * What is left of the losses before a year: by the corporate returns, and the books of years without one; of somebody who pays
 * income tax by his books.
 */
export function* lossesBefore(
  db: Db,
  asked: { companyId: string; year: number; periodId: string | null },
): Steps<{ label: string; figure: Figure } | null> {
  const ground = yield* lossGround(db, asked);
  const declared = declaredTaxes.get().zarar(db, asked, ground);
  if (declared) return declared;
  const booked = yield* defterZarari(db, asked, ground.exemptMinor);
  return booked && { label: `${booked.years.join(', ')} defterlerindeki zarar`, figure: booked.figure };
}

const EARLIER_LOSSES = ['580'];
/** Until the year is closed it holds the loss of the year before. */
const LAST_LOSS = '591';
/** What adjusting the balance sheet for inflation left there at the end of 2023 is no loss for the tax (VUK geç. md. 33). */
const OF_INFLATION = /\benf(?:lasyon|\.| )/;

/** Losses that the balance sheet alone tells: without the year before nobody knows what of them may still be deducted. */
export function* lossesUntold(
  db: Db,
  asked: { companyId: string; year: number; periodId: string | null },
): Steps<string | null> {
  const { companyId, year } = asked;
  const returns = listDeclarations(db, { companyId, kinds: ['kurumlar'], statuses: ['verildi'] });
  if (returns.some(({ periodLabel }) => Number(periodLabel) === year - 1)) return null;
  if ((yield* corporateResultsBefore(db, asked)).some((booked) => booked.year === year - 1)) return null;
  const choice = { periodId: asked.periodId };
  const books = yield* mizanSatirlariInSteps(db, companyId, [...EARLIER_LOSSES, LAST_LOSS], choice);
  const isOpen = books && analizDegerleri(db, companyId, books.run.id)?.ticariBilancoKari;
  const lines =
    books?.satirlar.filter(
      ({ kod, ad }) => (isOpen || !kod.startsWith(LAST_LOSS)) && !OF_INFLATION.test(foldChars(ad)),
    ) ?? [];
  const held = topla(lines.map(({ net }) => net));
  return held.gt(0)
    ? `Bilançoda ${formatTRY(held)} geçmiş yıl zararı var (580, 591); ${year - 1} beyannamesi ya da mizanı programda olmadığı için önerilmedi. Son ${YEARS_OF_LOSS} yılın düşülmemiş mali zararını yazın (KVK md. 9); 2023 sonundaki enflasyon düzeltmesinin zararı düşülmez.`
    : null;
}

/**
 * What technoparks and patents have exempted in the years whose losses and profits may still tell on one: less than
 * nothing where the exempt activity lost.
 */
function* exemptBefore(db: Db, companyId: string, yil: number): Steps<ReadonlyMap<number, number>> {
  const { teknokentIstisnasi, teknokentZarari, patentIstisnasi } = incentiveTools.get();
  const asked = { companyId, periodId: null };
  const exempt = new Map<number, number>();
  for (let of = yil - 2 * YEARS_OF_LOSS; of < yil; of++) {
    const { endDate: until } = namedFiscalYear(db, companyId, of);
    const minorOf = (one: Figure | null) => (one?.value ? decimalToMinor(one.value) : 0);
    const zone = minorOf(yield* teknokentIstisnasi(db, asked, of, { until }));
    const lost = minorOf(yield* teknokentZarari(db, asked, of, until));
    exempt.set(of, zone - lost + minorOf(patentIstisnasi(db, asked, of)));
  }
  return exempt;
}
