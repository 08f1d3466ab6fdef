// The tariff on a return, where wages have limits of their own (GVK md. 103), and the wages' exemption (md. 23/18).

import { type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { enAz, fark, sifirAlti, topla, toplam } from '../hesap/arithmetic.ts';
import type { VergiHesap } from '../hesap/context.ts';
import { sutunlar } from '../hesap/result.ts';
import { oranHucre, paraHucre, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { type GelirInput, TARIFE_ADLARI } from './input.ts';
import type { SafiKalem } from './items.ts';
import { asgariUcretMatrahi } from './minimum-wage.ts';
import { gvTarifesi, type Tarife, type TarifeSonucu, type TarifeTuru, tarifeUygula } from './tariff.ts';

interface BeyanVergisi {
  hesaplanan: Decimal | null;
  ucretIstisnasi: Decimal | null;
  marjinalOran: Decimal | null;
  efektifOran: Decimal | null;
  kaynaklar: SourceRef[];
}

/** A part of the base, from where the one below it ends. */
interface Pay extends TarifeSonucu {
  tur: TarifeTuru;
}

/**
 * Lays the wages at the bottom of the tariff and the other income on top: with wages of 300 in a
 * base of 500, 0 to 300 is taxed by the wage brackets and 300 to 500 by the others. The minimum
 * wage exemption is returned beside the tax and not taken from it.
 */
export function beyanVergisi(
  h: VergiHesap,
  { yil, tarife: chosen }: Pick<GelirInput, 'yil' | 'tarife'>,
  kalemler: readonly SafiKalem[],
  matrah: Decimal | null,
  /** What was deducted from the wages alone. */
  ucretIndirimi: Decimal | null,
): BeyanVergisi {
  const wages = kalemler.filter(({ tur }) => tur === 'ucret');
  // Deductions can bring the base below the wages, so the wage part is cut at `matrah`; the other
  // income then has nothing left to tax.
  const ucret = enAz(matrah, sifirAlti(fark(toplam(...wages.map(({ safi }) => safi)), ucretIndirimi)));
  // The order counts: `findLast` below takes the topmost part for the marginal rate. An empty
  // return still gets a tariff, so that its tax on a zero base is zero and not unknown.
  const turler: TarifeTuru[] = [
    ...(wages.length ? (['ucret'] as const) : []),
    ...(wages.length < kalemler.length || !kalemler.length ? (['ucretDisi'] as const) : []),
  ];
  if (chosen && kalemler.length && turler.some((tur) => tur !== chosen))
    h.uyari(
      `Tarife gelir türüne göre uygulandı: ücrete ücret tarifesi, öteki gelirlere ücret dışı tarife (GVK md. 103). Seçilmiş olan “${TARIFE_ADLARI[chosen]}” tarifesi bütün gelire uygulanmadı.`,
    );

  // The tariffs are read before the loop can return, so a gap in the first does not hide one in
  // the second.
  const tarifeler = turler.map((tur) => ({ tur, okunan: gvTarifesi(h, tur) }));
  const kaynaklar = [...new Set(tarifeler.flatMap(({ okunan }) => okunan?.kaynaklar ?? []))];
  const paylar: Pay[] = [];
  for (const { tur, okunan } of tarifeler) {
    // A zero Decimal is an object and so truthy: a zero base goes on, and only an unknown one ends
    // here.
    if (!okunan || !matrah || !ucret)
      return { hesaplanan: null, ucretIstisnasi: null, marjinalOran: null, efektifOran: null, kaynaklar };
    const [taban, tavan] = tur === 'ucret' ? [ZERO, ucret] : [ucret, matrah];
    paylar.push({ tur, ...tarifeUygula(tavan, okunan.tarife, taban) });
  }
  const mixed = paylar.filter(({ dilimler }) => dilimler.length).length > 1;
  if (mixed)
    h.adim(
      `Tarifeye önce ücret (${tlMetni(ucret)}) kendi dilimleriyle girdi, öteki gelirler onun üstüne eklendi: ücret dilimleri yalnız ücrete uygulanır (GVK md. 103).`,
    );
  const hesaplanan = showBrackets(h, paylar, mixed);
  // Rounded bracket by bracket, as `showBrackets` does, so that the cap on the exemption equals
  // the wage tax shown.
  const ucretVergisi = topla(
    paylar
      .filter(({ tur }) => tur === 'ucret')
      .flatMap(({ dilimler }) => dilimler.map(({ vergi }) => toMoney(vergi))),
  );
  const ucretTarifesi = tarifeler.find(({ tur }) => tur === 'ucret')?.okunan?.tarife;
  // With a zero base no part has brackets, and the first part gives its lowest rate. In a mixed
  // return a part's own `efektifOran` covers only its share of the tax, so that rate is reckoned
  // anew from the whole.
  const last = paylar.findLast(({ dilimler }) => dilimler.length) ?? paylar.at(0);
  return {
    hesaplanan,
    ucretIstisnasi: ucretTarifesi ? asgariUcretIstisnasi(h, yil, wages, ucretTarifesi, ucretVergisi) : ZERO,
    marjinalOran: last?.marjinalOran ?? null,
    efektifOran: (mixed ? matrah && hesaplanan.dividedBy(matrah) : last?.efektifOran) ?? null,
    kaynaklar,
  };
}

/** The tax on the minimum wage of each month with a wage, once for all employers, and at most the tax on the wages. */
function asgariUcretIstisnasi(
  h: VergiHesap,
  yil: number,
  wages: readonly SafiKalem[],
  tarife: Tarife,
  ucretVergisi: Decimal,
): Decimal | null {
  let [base, spared, count] = [ZERO, ZERO, 0];
  for (let month = 1; month <= 12; month++) {
    const ofMonth = asgariUcretMatrahi(h, yil, month);
    // A month without a figure makes the exemption unknown even when no wage fell in it, because
    // later months build on its base.
    if (!ofMonth) return null;
    const before = base;
    base = before.plus(ofMonth);
    // Skipping comes after `base` has grown: with 100 a month, a wage that starts in July has its
    // first month taxed from 600 to 700, not from 0 to 100. A month shared by several employers
    // counts once through `some`.
    if (!wages.some(({ ilkAy, sonAy }) => ilkAy <= month && month <= sonAy)) continue;
    spared = spared.plus(toMoney(tarifeUygula(base, tarife, before).vergi));
    count += 1;
  }
  const istisna = enAz(spared, ucretVergisi);
  h.adim(
    `Asgari ücret istisnası: asgari ücretin ${count} aylık vergisi ${tlMetni(spared)}, en çok ücretin vergisi ${tlMetni(ucretVergisi)}: ${tlMetni(istisna)} (GVK md. 23/18).`,
  );
  return istisna;
}

/** Gives the tax as the sum of what the brackets show. */
function showBrackets(h: VergiHesap, paylar: readonly Pay[], named: boolean): Decimal {
  const rows = paylar.flatMap(({ tur, dilimler }) =>
    dilimler.map((dilim) => ({
      ...dilim,
      gelir: named ? (tur === 'ucret' ? 'Ücret: ' : 'Öteki gelirler: ') : '',
    })),
  );
  for (const [index, { gelir, tutar, oran, vergi }] of rows.entries())
    h.adim(`${gelir || `${index + 1}. dilim: `}${tlMetni(tutar)} × ${yuzdeMetni(oran)} = ${tlMetni(vergi)}.`);
  h.tablo({
    key: 'dilimler',
    title: 'Tarife dilimleri',
    columns: sutunlar({
      dilim: ['Dilim', 'metin'],
      tutar: ['Matrah payı', 'para'],
      oran: ['Oran', 'oran'],
      vergi: ['Vergi', 'para'],
    }),
    rows: rows.map(({ gelir, alt, ust, tutar, oran, vergi }) => ({
      dilim: gelir + (ust ? `${tlMetni(alt)} – ${tlMetni(ust)}` : `${tlMetni(alt)} üzeri`),
      tutar: paraHucre(tutar),
      oran: oranHucre(oran),
      vergi: paraHucre(vergi),
    })),
  });
  // Two bracket taxes of 10.004 are shown as 10.00 each, so the sum must be 20.00; rounding after
  // adding would give 20.01.
  return topla(rows.map(({ vergi }) => toMoney(vergi)));
}
