/*
 * Discounts notes receivable and payable to the valuation day and sums up what that does to
 * profit. `hesaplaReeskont` sends each note through `senetReeskontu`, which settles the days left
 * and asks `faizOrani` for the rate; totals, table and summary are then built from those rows. The
 * three functions share one `VergiHesap` object, which gathers steps, warnings, inputs and results
 * along the way. An unknown term or rate travels on as null or undefined, not as zero.
 */
import { daysBetween } from '../../dates/iso-date.ts';
import { D, type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { TCMB_AVANS_FAIZ_KODU } from '../../parametre/codes.ts';
import { formatDateTR } from '../../text/dates.ts';
import { fark, toplam } from '../hesap/arithmetic.ts';
import { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiSonuc } from '../hesap/result.ts';
import { oranHucre, ozetCumlesi, paraHucre, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import type { ReeskontInput } from './inputs.ts';
import { REESKONT_HESAP_TANIMLARI, type ReeskontHesabi } from './rediscount-accounts.ts';

type Input = InLira<ReeskontInput>;
/**
 * Account and nominal value are the required fields, so a caller can hand over notes that bring
 * their own sources in `kaynaklar` instead of typed rows.
 */
type Senet = Partial<Input['satirlar'][number]> & {
  hesap: ReeskontHesabi;
  nominal: Decimal;
  kaynaklar?: readonly SourceRef[];
};
export type ReeskontGirdisi = Omit<Input, 'satirlar'> & { satirlar: readonly Senet[] };

const EKSIK_SENET = 'Bazı senetlerin vadesi ya da faiz oranı bilinmiyor; uyarılara bakın.';

export function hesaplaReeskont(girdi: ReeskontGirdisi, set: VergiParametreSeti): VergiSonuc {
  const h = new VergiHesap('reeskont', set, girdi.degerlemeTarihi);
  const rows = girdi.satirlar.map((senet, index) => senetReeskontu(h, girdi, senet, index));
  const totalOf = (notes: typeof rows) => toplam(...notes.map(({ reeskont }) => reeskont));
  for (const [hesap, notes] of Map.groupBy(rows, (row) => row.hesap))
    h.bilgiler[`reeskont_${hesap}`] = paraHucre(totalOf(notes));

  // Has to come after the rows: rates are read while those are built, and the list of missing
  // parameters decides whether the general note is used.
  const options = { vurgu: true, eksikNotu: h.p.eksikListesi().length ? undefined : EKSIK_SENET };
  const side = (yon: 'alacak' | 'borc', label: string) => {
    const notes = rows.filter(({ hesap }) => REESKONT_HESAP_TANIMLARI.value[hesap].yon === yon);
    return h.para(
      `${yon}Reeskontu`,
      label,
      totalOf(notes),
      notes.flatMap(({ sources }) => sources),
      options,
    );
  };
  const [alacak, borc] = [
    side('alacak', 'Alacak senetleri reeskontu (gider)'),
    side('borc', 'Borç senetleri reeskontu (gelir)'),
  ];
  // Rediscount on payables is income and on receivables expense: 300 against 500 gives −200, a
  // lower profit.
  const net = fark(borc.value, alacak.value);
  h.adim(
    `Kâra etkisi = borç reeskontu ${tlMetni(borc.value)} − alacak reeskontu ${tlMetni(alacak.value)} = ${tlMetni(net)}.`,
  );
  h.para('netEtki', 'Dönem kârına etkisi', net, [...alacak.sources, ...borc.sources], options);
  // A payable total that is null, and so unknown, doesn't set off this warning.
  if (alacak.value?.greaterThan(0) && borc.value?.isZero())
    h.uyari(
      'Alacak senetlerini reeskonta tabi tutan işletme borç senetlerini de tutmak zorundadır (VUK md. 285).',
    );
  h.tablo({
    key: 'senetler',
    title: 'Senetler',
    columns: sutunlar({
      kalem: ['Senet', 'metin'],
      hesap: ['Hesap', 'metin'],
      nominal: ['Nominal değer', 'para'],
      gun: ['Kalan gün', 'sayi'],
      oran: ['Faiz oranı', 'oran'],
      reeskont: ['Reeskont', 'para'],
      tasarrufDegeri: ['Tasarruf değeri', 'para'],
    }),
    rows: rows.map(({ ad, hesap, nominal, gun, oran, reeskont }) => ({
      kalem: ad,
      hesap,
      nominal: paraHucre(nominal),
      gun: gun === null ? null : String(gun),
      oran: oranHucre(oran),
      reeskont: paraHucre(reeskont),
      tasarrufDegeri: paraHucre(fark(nominal, reeskont)),
    })),
  });
  const sentence = `${formatDateTR(h.asOf)} itibarıyla alacak reeskontu ${tlMetni(alacak.value)}, borç reeskontu ${tlMetni(borc.value)}; kâra etkisi ${tlMetni(net)}.`;
  return h.bitir(ozetCumlesi(net, 'reeskont', sentence));
}

/** A note that names no rate takes the central bank's (VUK md. 281). */
function faizOrani(
  h: VergiHesap,
  { faizKaynagi, elleOran }: ReeskontGirdisi,
  { senetFaizi }: Senet,
  ad: string,
) {
  // Falsy for the `parametre` source and for a missing rate. What follows then differs: `elle`
  // gives up with null, while `senet` falls back on the central bank's rate.
  const typed = faizKaynagi === 'elle' ? elleOran : faizKaynagi === 'senet' && senetFaizi;
  if (senetFaizi && faizKaynagi !== 'senet')
    h.uyari('Senetlerde yazılı oranlar kullanılmadı; kullanmak için faiz kaynağını değiştirin.');
  if (typed) return { value: D(typed), source: h.girdiOran(`faiz.${typed}`, 'Yıllık faiz oranı', D(typed)) };
  if (faizKaynagi === 'elle') {
    h.uyari('Yıllık faiz oranını girin.');
    return null;
  }
  if (faizKaynagi === 'senet')
    h.adim(`${ad}: senette oran yazılı olmadığı için TCMB avans faiz oranı alındı.`);
  return h.p.sayi(TCMB_AVANS_FAIZ_KODU, 'TCMB avans faiz oranı');
}

function senetReeskontu(h: VergiHesap, girdi: ReeskontGirdisi, senet: Senet, index: number) {
  const { hesap, nominal, vade, kalanGun, kaynaklar = [] } = senet;
  const ad = senet.aciklama ?? `${index + 1}. senet`;
  const byDate = vade ? daysBetween(h.asOf, vade) : null;
  // The date wins over typed days, and `??` keeps a result of 0. If the date gives 92 days and 90
  // were typed, 92 counts, with a warning.
  const days = byDate ?? kalanGun ?? null;
  if (days === null) h.uyari(`${ad}: vade ya da kalan gün girilmediği için reeskont hesaplanmadı.`);
  else if (days <= 0) h.uyari(`${ad}: vadesi değerleme gününde dolmuş olduğu için reeskonta tabi değildir.`);
  else if (days !== (kalanGun ?? days))
    h.uyari(`${ad}: kalan gün vadeden hesaplandı (${days} gün); yazılan gün kullanılmadı.`);
  const gun = days === null ? null : Math.max(0, days);
  const oran = faizOrani(h, girdi, senet, ad);
  const accrued = gun === null ? null : oran?.value.times(gun);
  // 100,000 at 0.5 for 90 days on a 360-day basis is 100,000 × 45 ÷ 405 = 11,111.11. A note
  // already due gives zero even without a rate. A zero rate still counts as known, since a Decimal
  // object is truthy.
  const reeskont =
    gun === 0
      ? ZERO
      : accrued
        ? toMoney(nominal.times(accrued).dividedBy(accrued.plus(girdi.gunEsasi)))
        : null;
  if (gun) {
    const factor = `${yuzdeMetni(oran?.value)} × ${gun}`;
    h.adim(
      `${ad}: ${tlMetni(nominal)} × ${factor} ÷ (${girdi.gunEsasi} + ${factor}) = ${tlMetni(reeskont)}.`,
    );
  }
  // Sources handed over with the note take the place of the typed input, which is then not
  // registered.
  const own = kaynaklar.length ? kaynaklar : [h.girdi(`senet${index + 1}`, ad, nominal)];
  return { ad, hesap, nominal, gun, oran: oran?.value, reeskont, sources: [...own, oran?.source] };
}
