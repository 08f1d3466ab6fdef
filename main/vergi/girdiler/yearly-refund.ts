// What the filed VAT returns leave of a refund: of a year's until it is asked for in the next one (KDV Genel Uygulama Tebliği
// III/B-3.1), of a month's since its own return.
import { addMonths, monthRange } from '#shared/dates/months.ts';
import { Decimal } from '#shared/money/decimal.ts';
import { enAz } from '#shared/vergi/hesap/arithmetic.ts';
import type { InLira } from '#shared/vergi/hesap/inputs.ts';
import { iadeninIstendigiAy, type KdvIadeInput } from '#shared/vergi/kdv/inputs.ts';
import { KDV_IADE_TURU_TANIMLARI } from '#shared/vergi/kdv/refund-kinds.ts';
import type { DevredenAy } from '#shared/vergi/kdv/yearly.ts';
import type { Db } from '../../db/connection.ts';
import { declaredTaxes } from './declared.ts';
import { nothingCarriedInto } from './first-month.ts';

export interface YearlyCarry {
  /** What the year's tax periods carried over; December only once its return is filed. */
  devredenAylar: readonly DevredenAy[];
  /** The least that was left of it until the refund is asked for. */
  enDusukDevreden: Decimal | null;
}

export function yearlyCarry(
  db: Db,
  companyId: string | null,
  girdi: Pick<InLira<KdvIadeInput>, 'tur' | 'donem' | 'talepAyi' | 'enDusukDevreden' | 'yilIcindeMahsup'>,
): YearlyCarry {
  const { tur, donem, enDusukDevreden: entered, yilIcindeMahsup: offset } = girdi;
  if (KDV_IADE_TURU_TANIMLARI.value[tur].donem !== 'yil')
    return { devredenAylar: [], enDusukDevreden: entered };
  const carriedBy = (month: string) =>
    companyId ? declaredTaxes.get().kdvDevri(db, companyId, `${addMonths(month, 1)}-01`) : null;
  // Whoever files by the quarter carries nothing over within it.
  const lastMonthOf = (month: string) => {
    const quarterEnd = addMonths(month, (12 - Number(month.slice(-2))) % 3);
    const filed = (carriedBy(month) ?? carriedBy(quarterEnd))?.row.periodLabel ?? month;
    return filed === month || filed === quarterEnd ? month : quarterEnd;
  };
  const devredenAylar = monthRange(`${donem}-01`, `${donem}-12`).flatMap((ay): DevredenAy | [] => {
    const own = carriedBy(ay);
    // What refunds of other kinds took is gone; what this one took within the year is not.
    if (own)
      return {
        ay,
        devreden: own.devreden,
        buIadeye: offset ? enAz(own.iadedenOnce, own.devreden.plus(offset)) : own.iadedenOnce,
      };
    if (ay.endsWith('-12') || (companyId && nothingCarriedInto(db, companyId, `${addMonths(ay, 1)}-01`)))
      return [];
    return lastMonthOf(ay) === ay ? { ay, devreden: null, buIadeye: null } : [];
  });
  const askedMonth = iadeninIstendigiAy(girdi);
  const asked = askedMonth && lastMonthOf(askedMonth);
  const months = asked
    ? [...new Set(monthRange(`${asked.slice(0, 'YYYY'.length)}-01`, asked).map(lastMonthOf))]
    : [];
  // What the return itself asks for is still there to be refunded.
  const known = months.flatMap(
    (month) => carriedBy(month)?.[month === asked ? 'iadedenOnce' : 'devreden'] ?? [],
  );
  const least = known.length ? Decimal.min(...known) : null;
  const isTold = least && (entered || least.isZero() || known.length === months.length);
  return { devredenAylar, enDusukDevreden: isTold ? Decimal.min(least, entered ?? least) : entered };
}

/**
 * What later returns have used of the VAT that a month carried over, the one that left the least of it, and what the month's own
 * return asked back before.
 */
export function usedSince(
  db: Db,
  companyId: string | null,
  { tur, donem }: Pick<KdvIadeInput, 'tur' | 'donem'>,
): { tutar: Decimal; ay: string; istenmis: Decimal } | null {
  if (!companyId || KDV_IADE_TURU_TANIMLARI.value[tur].donem === 'yil') return null;
  const filedFor = (month: string) =>
    declaredTaxes.get().kdvDevri(db, companyId, `${addMonths(month, 1)}-01`);
  const own = filedFor(donem);
  if (!own?.devreden.greaterThan(0)) return null;
  // Nobody may ask for it any later.
  const later = monthRange(addMonths(donem, 1), `${Number(donem.slice(0, 'YYYY'.length)) + 2}-12`);
  let least = { tutar: own.devreden, ay: donem };
  for (const ay of later) {
    const tutar = filedFor(ay)?.devreden;
    if (tutar?.lessThan(least.tutar)) least = { tutar, ay };
  }
  return least.ay === donem
    ? null
    : { tutar: own.devreden.minus(least.tutar), ay: least.ay, istenmis: own.iade };
}
