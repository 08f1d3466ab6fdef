// What the filed VAT returns tell of a refund that is asked for in the next year (KDV Genel Uygulama Tebliği III/B-3.1).
import { addMonths, monthRange } from '#shared/dates/months.ts';
import { Decimal } from '#shared/money/decimal.ts';
import type { InLira } from '#shared/vergi/hesap/inputs.ts';
import { iadeninIstendigiAy, type KdvIadeInput } from '#shared/vergi/kdv/inputs.ts';
import { KDV_IADE_TURU_TANIMLARI } from '#shared/vergi/kdv/refund-kinds.ts';
import type { Db } from '../../db/connection.ts';
import { declaredTaxes } from './declared.ts';

export interface YearlyCarry {
  /** The year's last month that carried nothing over: the refund begins anew after it. */
  devretmeyenAy: string | null;
  /** The least that was left of it until the refund is asked for. */
  enDusukDevreden: Decimal | null;
}

export function yearlyCarry(
  db: Db,
  companyId: string | null,
  girdi: Pick<InLira<KdvIadeInput>, 'tur' | 'donem' | 'talepAyi' | 'enDusukDevreden'>,
): YearlyCarry {
  const { tur, donem, enDusukDevreden: entered } = girdi;
  if (!companyId || KDV_IADE_TURU_TANIMLARI.value[tur].donem !== 'yil')
    return { devretmeyenAy: null, enDusukDevreden: entered };
  const carriedBy = (month: string) =>
    declaredTaxes.get().kdvDevri(db, companyId, `${addMonths(month, 1)}-01`);
  const devretmeyenAy =
    monthRange(`${donem}-01`, `${donem}-11`).findLast((month) => carriedBy(month)?.iadedenOnce?.isZero()) ??
    null;
  const asked = iadeninIstendigiAy(girdi);
  const months = asked ? monthRange(`${asked.slice(0, 'YYYY'.length)}-01`, asked) : [];
  // What the return itself asks for is still there to be refunded.
  const known = months.flatMap(
    (month) => carriedBy(month)?.[month === asked ? 'iadedenOnce' : 'devreden'] ?? [],
  );
  const least = known.length ? Decimal.min(...known) : null;
  const isTold = least && (entered || least.isZero() || known.length === months.length);
  return { devretmeyenAy, enDusukDevreden: isTold ? Decimal.min(least, entered ?? least) : entered };
}
