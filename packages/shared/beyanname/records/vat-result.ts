import { fromMinor } from '../../money/minor.ts';
import { formatTRY } from '../../text/display.ts';
import type { DeclarationTotals } from './totals.ts';

/** Returns and ledgers round their kuruş each on their own. */
const ROUNDED_MINOR = 100;

export interface VatResult {
  /** What the return carries on; less than nothing where tax is to be paid. */
  leftMinor: number;
  /** What its result was lessened by beside the deduction that it states. */
  besideMinor: number;
}

/** None where a return doesn't state its result, or not what that was made of. */
export function vatResultOf(totals: DeclarationTotals): VatResult | null {
  const { hesaplananMinor, indirilecekMinor, odenecekMinor, devredenMinor, iadeMinor = 0 } = totals;
  const isTold =
    Boolean(odenecekMinor || devredenMinor) || (odenecekMinor !== undefined && devredenMinor !== undefined);
  if (hesaplananMinor === undefined || indirilecekMinor === undefined || !isTold) return null;
  const leftMinor = (devredenMinor ?? 0) - (odenecekMinor ?? 0);
  return { leftMinor, besideMinor: hesaplananMinor - indirilecekMinor + leftMinor + iadeMinor };
}

/** All that a return has deducted, as its result tells: what the month before carried on is a part of it (KDVK md. 29/2). */
function forgottenCarry(totals: DeclarationTotals, carriedMinor: number): string | null {
  const { hesaplananMinor, odenecekMinor = 0, devredenMinor, iadeMinor = 0 } = totals;
  const isTold = odenecekMinor > 0 || devredenMinor !== undefined;
  if (hesaplananMinor === undefined || !isTold) return null;
  const deductedMinor = hesaplananMinor - odenecekMinor + (devredenMinor ?? 0) + iadeMinor;
  if (deductedMinor >= carriedMinor - ROUNDED_MINOR) return null;
  const tl = (minor: number) => formatTRY(fromMinor(minor));
  const dueMinor = odenecekMinor - (devredenMinor ?? 0) - carriedMinor;
  const result = `${tl(Math.abs(dueMinor))} ${dueMinor > 0 ? 'ödenecek' : 'devreden'}`;
  return `Önceki dönemin beyannamesi ${tl(carriedMinor)} KDV devrediyor; bu beyannamenin indirdiği toplam ${tl(deductedMinor)} ondan az. Devreden KDV indirilmemiş görünüyor: bu tutar yalnız dönemin kendi indirimiyse ${result} KDV çıkar. Denetleyip düzeltin.`;
}

/**
 * Why a VAT return's amounts can't all be right (KDVK md. 29/1-2). Some state only their month's own deduction: then the
 * result is less by what the month before carried on, where that is known.
 */
export function vatContradiction(totals: DeclarationTotals, carriedMinor: number | null): string | null {
  const { hesaplananMinor = 0, indirilecekMinor = 0, odenecekMinor = 0, devredenMinor = 0 } = totals;
  const tl = (minor: number) => formatTRY(fromMinor(minor));
  if (odenecekMinor && devredenMinor)
    return `Beyannamede hem ödenecek (${tl(odenecekMinor)}) hem devreden KDV (${tl(devredenMinor)}) yazıyor; bir ayda ikisi birlikte çıkmaz. Yanlış olanı düzeltin.`;
  const beside = vatResultOf(totals)?.besideMinor ?? 0;
  const isOwnDeduction = carriedMinor !== null && Math.abs(beside - carriedMinor) <= ROUNDED_MINOR;
  if (Math.abs(beside) <= ROUNDED_MINOR || isOwnDeduction)
    return carriedMinor === null ? null : forgottenCarry(totals, carriedMinor);
  const left = hesaplananMinor - indirilecekMinor;
  const result = odenecekMinor ? `ödenecek KDV ${tl(odenecekMinor)}` : `devreden KDV ${tl(devredenMinor)}`;
  const expected = left > 0 ? `${tl(left)} ödenecek` : `${tl(-left)} devreden`;
  const why =
    beside < 0 && devredenMinor
      ? 'Aradaki tutarın iadesini istediyseniz onu da yazın; yoksa'
      : left > 0 && odenecekMinor
        ? 'Aradaki tutar ihraç kayıtlı teslimlerin tecil edilen vergisi değilse'
        : 'İndirilecek KDV önceki aydan devredeni de içerir;';
  return `Beyannamenin tutarları birbirini tutmuyor: hesaplanan ${tl(hesaplananMinor)}, indirilecek ${tl(indirilecekMinor)}, ${result}; bu tutarlardan ${expected} KDV çıkar. ${why} yanlış yazılan tutarı düzeltin.`;
}
