// A year's refund at reduced rates, month by month (KDV Genel Uygulama Tebliği III/B-3.1).
import { Decimal, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { formatMonth } from '../../text/dates.ts';
import { enAz, fark, topla } from '../hesap/arithmetic.ts';
import type { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import { sutunlar } from '../hesap/result.ts';
import { paraHucre, tlMetni } from '../hesap/texts.ts';
import type { KdvIadeInput } from './inputs.ts';

/** A tax period, by its last month, and what its filed return carries over. */
export interface DevredenAy {
  ay: string;
  devreden: Decimal | null;
  /** What it had left for this refund: with what this one took within the year, without what others did. */
  buIadeye: Decimal | null;
}

interface Yil {
  /** The year's VAT borne less that of its transactions. */
  yilFarki: Decimal | null;
  azami: Decimal | null;
  /** With all that its return asks back. */
  aralikDevreden: Decimal | null;
}

interface YillikTalep {
  /** What the year's months leave to be refunded, what was offset within it included. */
  talep: Decimal | null;
  mahsup: Decimal;
  girilmeyen: readonly string[];
  /** Why the result isn't certain. */
  kusur?: string | undefined;
  eksikNotu?: string;
}

const YUVARLAMA_PAYI = defined(
  '0.001',
  'Faturalar tek tek yuvarlanır; toplamlar bu kadar ayrılabilir.',
  '2014-05-01',
);

const least = (amounts: readonly (Decimal | null | undefined)[]): Decimal | null => {
  const known = amounts.filter((amount) => amount !== null && amount !== undefined);
  return known.length ? Decimal.min(...known) : null;
};

/** December's return has the last word; the others tell what was left until then. */
const ayir = (devredenAylar: readonly DevredenAy[]) => ({
  filed: devredenAylar.filter(({ ay }) => !ay.endsWith('-12')),
  aralik: devredenAylar.find(({ ay }) => ay.endsWith('-12')),
});

export function yillikTalep(
  h: VergiHesap,
  girdi: Pick<InLira<KdvIadeInput>, 'donem' | 'aylar' | 'yilIcindeMahsup'>,
  devredenAylar: readonly DevredenAy[],
  yil: Yil,
): YillikTalep {
  if (girdi.aylar.length) return ayAyTalep(h, girdi, devredenAylar, yil);
  const { filed, aralik } = ayir(devredenAylar);
  const { azami } = yil;
  const mahsup = girdi.yilIcindeMahsup ?? ZERO;
  const yilFarki = aralik?.devreden ? enAz(yil.yilFarki, aralik.devreden.plus(mahsup)) : yil.yilFarki;
  const girilmeyen = girdi.yilIcindeMahsup ? [] : ['yıl içinde mahsup edilen KDV'];
  // Whatever a month deducted is gone for good: the year's total holds only while each carried that much over.
  const claim = enAz(yilFarki, azami);
  const short = claim && filed.find(({ buIadeye }) => buIadeye?.lessThan(claim));
  if (short) {
    const eksikNotu = `${formatMonth(short.ay)} sonunda devreden KDV ${tlMetni(short.buIadeye)}, yılın toplamından çıkan ${tlMetni(claim)}: yüklenilen KDV yıl içinde indirilmiş olabilir. İade yıl toplamından bulunamaz; “Aylara göre hesap” satırlarını doldurun (KDV Genel Uygulama Tebliği III/B-3.1).`;
    h.uyari(eksikNotu);
    return { talep: null, mahsup, girilmeyen, eksikNotu };
  }
  const isKnown = filed.every(({ buIadeye }) => buIadeye);
  return {
    talep: yilFarki,
    mahsup,
    girilmeyen: isKnown ? girilmeyen : [...girilmeyen, 'aylara göre hesap'],
  };
}

function ayAyTalep(
  h: VergiHesap,
  { donem, aylar, yilIcindeMahsup }: Pick<InLira<KdvIadeInput>, 'donem' | 'aylar' | 'yilIcindeMahsup'>,
  devredenAylar: readonly DevredenAy[],
  { yilFarki, aralikDevreden }: Yil,
): YillikTalep {
  const unknown: string[] = [];
  let left = ZERO;
  let before = '';
  const { filed, aralik } = ayir(devredenAylar);
  const periods = [...filed, aralik ?? { ay: `${donem}-12`, devreden: null }].map(({ ay, devreden }) => {
    const own = aylar.filter((row) => row.ay > before && row.ay <= ay);
    before = ay;
    const [yuklenilen, hesaplanan, mahsup] = [
      topla(own.map((row) => row.yuklenilenKdv)),
      topla(own.map((row) => row.hesaplananKdv)),
      topla(own.map((row) => row.mahsup)),
    ];
    const carried = least([
      ...(ay.endsWith('-12') ? [aralikDevreden] : own.map((row) => row.devreden)),
      devreden?.plus(mahsup),
    ]);
    if (!carried) unknown.push(formatMonth(ay));
    const sum = left.plus(yuklenilen).minus(hesaplanan);
    // With nothing carried over the reckoning begins anew.
    const esas = carried?.isZero() ? ZERO : Decimal.min(sum, carried ?? sum);
    left = esas.minus(mahsup);
    return { ay, yuklenilen, hesaplanan, carried, esas, mahsup };
  });
  h.tablo({
    key: 'aylaraGoreIade',
    title: 'Yıllık iadenin aylara göre hesabı',
    columns: sutunlar({
      ay: ['Dönem', 'metin'],
      hesaplanan: ['Hesaplanan KDV', 'para'],
      yuklenilen: ['Yüklenilen KDV', 'para'],
      devreden: ['Devreden KDV', 'para'],
      esas: ['İadeye esas KDV', 'para'],
      mahsup: ['Mahsup edilen', 'para'],
    }),
    rows: periods.map(({ ay, hesaplanan, yuklenilen, carried, esas, mahsup }) => ({
      ay: formatMonth(ay),
      hesaplanan: paraHucre(hesaplanan),
      yuklenilen: paraHucre(yuklenilen),
      devreden: paraHucre(carried),
      esas: paraHucre(esas),
      mahsup: paraHucre(mahsup),
    })),
  });
  const ofMonths = topla(periods.map(({ yuklenilen, hesaplanan }) => yuklenilen.minus(hesaplanan)));
  const apart = fark(ofMonths, yilFarki)?.abs();
  const kusur = apart?.greaterThan(Decimal.max(1, ofMonths.abs().times(YUVARLAMA_PAYI.value)))
    ? `Aylara göre hesabın yüklenim farkı ${tlMetni(ofMonths)}, yılın tutarlarından çıkan ${tlMetni(yilFarki)}; ikisi aynı olmalıdır. İade aylara göre hesaplandı; tutarları düzeltin.`
    : undefined;
  const mahsup = topla(periods.map((period) => period.mahsup));
  if (yilIcindeMahsup && !yilIcindeMahsup.equals(mahsup)) {
    const eksikNotu = `Yıl içinde ${tlMetni(yilIcindeMahsup)} mahsup edilmiş, aylara göre hesapta ${tlMetni(mahsup)} yazılı. Her mahsubu, istendiği ayın satırına yazın.`;
    h.uyari(eksikNotu);
    return { talep: null, mahsup, girilmeyen: [], eksikNotu };
  }
  const girilmeyen = yilIcindeMahsup || !mahsup.isZero() ? [] : ['yıl içinde mahsup edilen KDV'];
  return {
    talep: left.plus(mahsup),
    mahsup,
    kusur,
    girilmeyen: unknown.length ? [...girilmeyen, `devreden KDV (${unknown.join(', ')})`] : girilmeyen,
  };
}
