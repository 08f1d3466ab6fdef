/*
 * Computes the stamp duty on one paper, with the steps and sources that explain it. The paper's
 * kind decides the way: a fixed duty is multiplied by the copies, a proportional one is a share of
 * the amount, less the wage exemption and up to the yearly cap. Both ways write to the same
 * calculation context, which is closed only after the duty is known. Other amounts entered as
 * scenarios go through the same proportional formula and are compared with the main result.
 */
import { D, type Decimal, ZERO } from '../../money/decimal.ts';
import { carpim, enAz, fark, sifirAlti } from '../hesap/arithmetic.ts';
import { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { ParametreOkumasi, VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiSonuc } from '../hesap/result.ts';
import { ozetCumlesi, paraHucre, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { DAMGA_KODLARI, damgaKodu } from '../parameter-codes.ts';
import type { DamgaInput } from './input.ts';
import { lastKnownCap } from './known-cap.ts';
import { damgaKagidiOf } from './papers.ts';

type Girdi = InLira<DamgaInput>;

export function hesaplaDamgaVergisi(girdi: Girdi, set: VergiParametreSeti): VergiSonuc {
  const h = new VergiHesap('damga', set, girdi.hesapTarihi);
  const kagit = damgaKagidiOf(girdi.kagitKodu);
  // The input schema takes its codes from the same list, so only input that didn't pass through it
  // can end here.
  if (!kagit) throw new RangeError(`Tanımsız kâğıt: ${girdi.kagitKodu}`);
  const tarife = h.p.sayi(damgaKodu(kagit.kod), `Damga vergisi (${kagit.ad})`);
  const vergi = kagit.tur === 'maktu' ? maktuVergi(h, girdi, tarife) : nispiVergi(h, girdi, tarife, set);
  return h.bitir(ozetCumlesi(vergi, 'damga vergisi', `${kagit.ad}: damga vergisi ${tlMetni(vergi)}.`));
}

/**
 * The amount of the paper plays no part, so entered amounts only give a warning. A duty of 100 on
 * 3 copies makes 300.
 */
function maktuVergi(
  h: VergiHesap,
  { nushaSayisi, tutar, senaryoTutarlari }: Girdi,
  tarife: ParametreOkumasi | null,
) {
  if (tutar.greaterThan(0) || senaryoTutarlari.length)
    h.uyari('Maktu vergi kâğıttaki tutara bağlı değildir; girilen tutarlar dikkate alınmadı.');
  const vergi = carpim(tarife?.value, D(nushaSayisi));
  h.adim(
    `Maktu vergi her nüsha için ayrı alınır (488 sayılı Kanun md. 5): ${tlMetni(tarife?.value)} × ${nushaSayisi} = ${tlMetni(vergi)}.`,
  );
  h.para('maktuTutar', 'Bir nüshanın vergisi', tarife?.value ?? null, [tarife?.source]);
  const copies = h.girdiMetin('nushaSayisi', 'Nüsha sayısı', String(nushaSayisi));
  h.para('toplamVergi', 'Toplam damga vergisi', vergi, [tarife?.source, copies], { vurgu: true });
  return vergi;
}

function nispiVergi(
  h: VergiHesap,
  girdi: Girdi,
  oran: ParametreOkumasi | null,
  { defter }: VergiParametreSeti,
) {
  const { tutar, nushaSayisi, senaryoTutarlari } = girdi;
  // Zero means that no exemption applies; null means that the minimum wage isn't known.
  const exempt = ucretIstisnasi(h, girdi);
  const computedOn = (amount: Decimal) => {
    const matrah = sifirAlti(fark(amount, exempt?.value));
    return { matrah, computed: carpim(matrah, oran?.value) };
  };
  const knownCap = (computed: Decimal | null) => lastKnownCap(defter, girdi.hesapTarihi, computed);
  // The date's own cap needn't be read if the last known one is no lower than the duty on every
  // amount, scenarios included. A single higher duty makes the reading necessary.
  const isSettled = [tutar, ...senaryoTutarlari].every((amount) => knownCap(computedOn(amount).computed));
  const cap = isSettled
    ? null
    : h.p.sayi(DAMGA_KODLARI.azamiTutar, 'Bir kâğıttan alınacak azami damga vergisi');
  const dutyOn = (amount: Decimal) => {
    const { matrah, computed } = computedOn(amount);
    // If the date's cap is missing, the last known one still serves each amount it covers: with
    // 100 known, a duty of 50 stands, while one of 120 finds no cap.
    return { matrah, computed, vergi: enAz(computed, cap?.value ?? knownCap(computed)) };
  };
  const { matrah, computed, vergi } = dutyOn(tutar);
  // An unknown exemption passes this test, too, so the step is skipped only for an exemption of
  // zero.
  if (!exempt?.value.isZero())
    h.adim(
      `Asgari ücrete isabet eden kısım istisnadır: ${tlMetni(tutar)} − ${tlMetni(exempt?.value)} = ${tlMetni(matrah)}.`,
    );
  h.adim(`Vergi = ${tlMetni(matrah)} × ${yuzdeMetni(oran?.value)} = ${tlMetni(computed)}.`);
  if (vergi && computed?.greaterThan(vergi))
    h.adim(`Bir kâğıttan alınacak vergi azami tutarı aşamaz (488 sayılı Kanun md. 14/1): ${tlMetni(vergi)}.`);
  // The number of copies is only mentioned here; unlike the fixed duty, this one isn't multiplied
  // by it.
  if (nushaSayisi > 1)
    h.adim(`Nispi vergi ${nushaSayisi} nüshadan yalnız biri için alınır (488 sayılı Kanun md. 5).`);

  const sources = [h.girdi('tutar', 'Kâğıttaki tutar', tutar), exempt?.source];
  h.para('matrah', 'Vergiye esas tutar', matrah, sources, { vurgu: true });
  h.oran('oran', 'Damga vergisi oranı', oran?.value ?? null, [oran?.source]);
  h.para('toplamVergi', 'Toplam damga vergisi', vergi, [...sources, oran?.source, cap?.source], {
    vurgu: true,
  });
  h.tablo({
    key: 'senaryolar',
    title: 'Başka tutarlarla vergi',
    columns: sutunlar({
      tutar: ['Kâğıttaki tutar', 'para'],
      vergi: ['Damga vergisi', 'para'],
      fark: ['Asıl hesaba göre fark', 'para'],
    }),
    rows: senaryoTutarlari.map((amount) => {
      const other = dutyOn(amount).vergi;
      return { tutar: paraHucre(amount), vergi: paraHucre(other), fark: paraHucre(fark(other, vergi)) };
    }),
  });
  return vergi;
}

/**
 * The typed minimum wage goes before the ledger's. For papers other than wages it is ignored with
 * a warning.
 */
function ucretIstisnasi(h: VergiHesap, { kagitKodu, asgariUcretBrut }: Girdi) {
  if (kagitKodu !== 'UCRET') {
    if (asgariUcretBrut)
      h.uyari('Asgari ücret istisnası yalnız ücret ödemelerine uygulanır; girilen tutar dikkate alınmadı.');
    return { value: ZERO, source: null };
  }
  return asgariUcretBrut
    ? {
        value: asgariUcretBrut,
        source: h.girdi('asgariUcretBrut', 'Aylık brüt asgari ücret', asgariUcretBrut),
      }
    : h.p.sayi(DAMGA_KODLARI.asgariUcretBrut, 'Aylık brüt asgari ücret');
}
