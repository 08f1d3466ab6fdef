/*
 * Works out how much of a year's financing cost can't be deducted because debt exceeds equity. Two
 * lines of figures meet in one product: the cost in scope, and the share of debt that lies beyond
 * equity, multiplied by the legal rate. Steps, warnings and figures are gathered in one
 * VergiHesap, which `bitir` closes into the result. An exemption or a zero share replaces the rate
 * with zero and the closing sentence with its reason. Exchange losses that nobody has sorted yet
 * make the cost figures partial.
 */
import { Decimal, ONE, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { isInFinance } from '../corporation-kinds.ts';
import { carpim, fark, sifirAlti } from '../hesap/arithmetic.ts';
import { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import type { VergiSonuc } from '../hesap/result.ts';
import { ozetCumlesi, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { FGK_ORAN_KODU } from '../parameter-codes.ts';
import type { FinansmanInput } from './inputs.ts';

export const FGK_KAPSAM_DISI =
  'Kredi kuruluşları, finansal kuruluşlar, finansal kiralama, faktoring ve finansman şirketleri kısıtlamanın dışındadır.';

/** What to say of a company in finance or insurance: its code alone doesn't tell whether it is one of them. */
export const fgkKapsamNotu = (naceCode: string | null | undefined): string =>
  isInFinance(naceCode) ? ` ${FGK_KAPSAM_DISI} Şirket bunlardan biriyse KKEG yazılmaz.` : '';

type Onerilen = 'yabanciKaynak' | 'ozKaynak' | 'finansmanGideri';
interface Girdi extends InLira<FinansmanInput> {
  /** The day of its fiscal year's legal values. */
  degerGunu: string;
  /**
   * Where the suggested values came from. A key with an empty list is treated like a missing one.
   */
  oneriKaynaklari?: Record<Onerilen, readonly SourceRef[]>;
  /** All exchange losses of the analysis from which the form started. */
  kambiyoZarari?: Decimal;
}

/** KVK md. 11/1-i: a part of the financing cost that falls on debt beyond equity is not deductible. */
export function hesaplaFinansmanGiderKisitlamasi(girdi: Girdi, set: VergiParametreSeti): VergiSonuc {
  const {
    yil,
    toplamYabanciKaynak: borc,
    ozKaynak,
    finansmanGideri,
    yatirimMaliyetineEklenen,
    kambiyoZarari = ZERO,
  } = girdi;
  // Null counts as zero in the sums only. The check for `lacksLosses` goes back to the raw input,
  // where null means that nobody has answered yet.
  const kurFarkiGideri = girdi.kurFarkiGideri ?? ZERO;
  const h = new VergiHesap('finansman', set, girdi.degerGunu);
  // Prefers the sources that came with a suggestion and otherwise names the form field itself as
  // the source.
  const sourcesOf = (key: Onerilen, label: string, amount: Decimal) =>
    girdi.oneriKaynaklari?.[key].length ? girdi.oneriKaynaklari[key] : [h.girdi(key, label, amount)];
  const balances = [
    ...sourcesOf('yabanciKaynak', 'Toplam yabancı kaynak', borc),
    ...sourcesOf('ozKaynak', 'Öz kaynak', ozKaynak),
  ];
  const costs = [
    ...sourcesOf('finansmanGideri', 'Finansman gideri', finansmanGideri),
    h.girdi('kurFarkiGideri', 'Kur farkı gideri', kurFarkiGideri),
    h.girdi('yatirimMaliyetineEklenen', 'Yatırım maliyetine eklenen', yatirimMaliyetineEklenen),
  ];

  const net = finansmanGideri.plus(kurFarkiGideri).minus(yatirimMaliyetineEklenen);
  // Tested before the floor is applied, since afterwards the excess could no longer be seen.
  if (net.isNegative())
    h.uyari('Yatırım maliyetine eklenen tutar giderler toplamını aşıyor; kapsamdaki gider sıfır alındı.');
  const gider = sifirAlti(net);
  const asan = sifirAlti(borc.minus(ozKaynak));
  // Without debt there is nothing to divide by. The cap matters when equity is negative: debt 100
  // and equity −20 leave 120 beyond equity, which would be a share of 1.2 and is taken as 1.
  const pay = borc.isZero() ? ZERO : Decimal.min(ONE, asan.dividedBy(borc));
  h.adim(
    `Kapsamdaki gider = ${tlMetni(finansmanGideri)} + kur farkı ${tlMetni(kurFarkiGideri)} − yatırım maliyetine eklenen ${tlMetni(yatirimMaliyetineEklenen)} = ${tlMetni(gider)}.`,
  );
  h.adim(
    `Aşan kısmın payı = (${tlMetni(borc)} − ${tlMetni(ozKaynak)}) ÷ ${tlMetni(borc)} = ${yuzdeMetni(pay)} (%0 ile %100 arasında).`,
  );

  // Holds the reason as a text, or false when the restriction applies; the step and the closing
  // sentence below rely on that.
  const exempt = girdi.kapsamDisiMukellef
    ? FGK_KAPSAM_DISI
    : pay.isZero() && 'Yabancı kaynaklar öz kaynağı aşmadığı için kısıtlama uygulanmaz.';
  // The rate is looked up only when it is needed, so an exempt company's result doesn't depend on
  // that parameter.
  const oran = exempt
    ? { value: ZERO, source: null }
    : h.p.sayi(FGK_ORAN_KODU, 'Finansman gider kısıtlaması oranı');
  // For example, debt 1,000 and equity 400 give a share of 0.6; with a cost of 100 and a rate of
  // 10%, the product is 100 × 0.6 × 0.1 = 6.
  const kkeg = carpim(gider, pay, oran?.value);
  h.adim(
    exempt ||
      `KKEG = ${tlMetni(gider)} × ${yuzdeMetni(pay)} × ${yuzdeMetni(oran?.value)} = ${tlMetni(kkeg)}.`,
  );
  // Records the taxpayer's exemption alone. A share of zero doesn't set it.
  h.bilgiler.kapsamDisi = girdi.kapsamDisiMukellef;
  // An entered zero is an answer and ends the warning; null isn't. Without exchange losses in the
  // analysis there is nothing to ask about.
  const lacksLosses = !exempt && girdi.kurFarkiGideri === null && kambiyoZarari.greaterThan(0);
  const note = `Mizanda 656 Kambiyo Zararları ${tlMetni(kambiyoZarari)}. Borçlardan doğan kur farkı da kısıtlamaya girer (KVK md. 11/1-i); tutarını yazın, yoksa 0 yazın. Yazılmadığı için sonuç kısmidir.`;
  const partly = lacksLosses ? { status: 'kismi' as const, note } : {};
  if (lacksLosses) h.uyari(note);

  const all = [...balances, ...costs, oran?.source];
  h.para('asanKisim', 'Öz kaynağı aşan yabancı kaynak', asan, balances, { vurgu: true });
  h.oran('asanPay', 'Aşan kısmın yabancı kaynaklardaki payı', pay, balances);
  // From here on the figures depend on the cost and carry the partial status. The two above rest
  // on the balances alone and stay complete.
  h.para('kapsamdakiGider', 'Kapsamdaki finansman gideri', gider, costs, partly);
  h.para('kkeg', 'Kanunen kabul edilmeyen finansman gideri', kkeg, all, { ...partly, vurgu: true });
  h.para('indirilebilirGider', 'İndirilebilir finansman gideri', fark(gider, kkeg), all, {
    ...partly,
    vurgu: true,
  });
  return h.bitir(
    exempt ||
      ozetCumlesi(
        kkeg,
        'kısıtlanan gider',
        `${yil} yılında finansman giderinin ${tlMetni(kkeg)} tutarındaki kısmı gider yazılamaz.`,
      ),
  );
}
