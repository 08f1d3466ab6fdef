/*
 * Finds what the deduction saves by running the corporate tax calculation twice on the same input
 * and the same parameter set, the second time with the deduction added to the minimum tax items.
 * The saving is the payable tax of the first run less that of the second, so the effect of the
 * minimum tax is already in it. Where no answer is possible, all three figures come back as
 * missing with one note.
 */
import { type Figure, figure, missing } from '../../money/figure.ts';
import { minorToDecimal } from '../../money/minor.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { kalemOf, uyarilarOf } from '../../vergi/hesap/result.ts';
import { zararDusulmezseKv, zararSuphesiyle } from '../../vergi/kurumlar/disputed-losses.ts';
import { hesaplaKurumlarVergisi, type KurumlarGirdisi } from '../../vergi/kurumlar/kurumlar.ts';
import { type AsgariKvSinifi, asgariKvKalemiOf } from '../../vergi/minimum-tax-items.ts';
import { UNVERIFIED_NOTE } from './parameters.ts';

export const ARGE_IND_ASGARI_KALEM_KODU = 'ARGE_5746';

export interface TaxEffect {
  indirimsizVergi: Figure;
  indirimliVergi: Figure;
  etki: Figure;
  asgariBaglayici: boolean;
  asgariSinif: AsgariKvSinifi | null;
  uyarilar: string[];
}

const MINIMUM_NOTE =
  'Asgari kurumlar vergisi devreye girdiği için vergi etkisi, indirim tutarı ile oranın çarpımından küçüktür.';

/** What the deduction saves: the corporate tax without it less the tax with it. */
export function argeIndVergiEtkisi({
  indirimMinor,
  kurumlar,
  ofIncomeTax = false,
  set,
}: {
  indirimMinor: number | null;
  kurumlar: KurumlarGirdisi;
  /** A person's tax depends on all of his income. */
  ofIncomeTax?: boolean;
  set: ParameterSet;
}): TaxEffect {
  // Looked up before the early returns, because an unknown result carries the class too.
  const asgariSinif = asgariKvKalemiOf(ARGE_IND_ASGARI_KALEM_KODU, kurumlar.degerGunu)?.sinif ?? null;
  const unknown = (note: string, name: string, uyarilar: string[] = []): TaxEffect => {
    const none = missing(note, [], [name], 'para');
    return {
      indirimsizVergi: none,
      indirimliVergi: none,
      etki: none,
      asgariBaglayici: false,
      asgariSinif,
      uyarilar,
    };
  };
  if (ofIncomeTax)
    return unknown(
      'Vergi etkisi hesaplanamadı: kazanç kurumlar vergisine değil, gelir vergisine girer. Gelir Vergisi hesabını indirimle ve indirimsiz yapıp farkına bakın.',
      'gelir vergisi',
    );
  // Only null is unknown; a deduction of 0 goes through both runs like any other amount.
  if (indirimMinor === null)
    return unknown('Vergi etkisi hesaplanamadı: kullanılan indirim tutarı bilinmiyor.', 'kullanılan indirim');

  const { asgariKalemleri = [] } = kurumlar;
  const deduction = {
    kod: ARGE_IND_ASGARI_KALEM_KODU,
    tutar: minorToDecimal(indirimMinor),
    not: 'Ar-Ge / tasarım indirimi',
  };
  // This run gets the input untouched. The second gets a copy with a new list, so the deduction
  // can't leak into this result or the caller's object.
  const without = hesaplaKurumlarVergisi(kurumlar, { defter: set });
  const deducted = hesaplaKurumlarVergisi(
    { ...kurumlar, asgariKalemleri: [...asgariKalemleri, deduction] },
    { defter: set },
  );
  const runs = [without, deducted];
  const uyarilar = uyarilarOf({ 'İndirimsiz vergi': without, 'İndirimli vergi': deducted });
  // The order follows `runs`; swapping the names would turn the sign of the saving.
  const [before, after] = runs.map((run) => kalemOf(run, 'odenecekKv'));
  // The values are decimal objects, so a tax of zero passes this check and only an absent one
  // stops here.
  if (!before?.value || !after?.value) {
    // A set, since a parameter that both runs lack should be named once.
    const codes = new Set(runs.flatMap((run) => run.eksikParametreler.map(({ code }) => code)));
    return unknown(
      `Vergi etkisi hesaplanamadı: kurumlar vergisi hesabı için gerekli yasal parametreler defterde yok (${[...codes].join(', ')}).`,
      'yasal parametre',
      uyarilar,
    );
  }

  const asgariBaglayici = deducted.bilgiler.asgariKvBaglayici === true;
  const note = asgariBaglayici ? MINIMUM_NOTE : undefined;
  const effect = figure(before.value.minus(after.value), [...before.sources, ...after.sources], {
    unit: 'para',
    note,
  });
  // One unverified run is enough to mark all three figures as estimates.
  const unverified = runs.some(({ dogrulanmali }) => dogrulanmali);
  // The minimum tax note is kept by comparing identity, so `effect` itself must be passed in; a
  // copy would lose the note.
  const marked = (tax: Figure): Figure =>
    unverified
      ? {
          ...tax,
          status: 'tahmini',
          note: [UNVERIFIED_NOTE, tax === effect && note].filter(Boolean).join(' '),
        }
      : tax;
  // Alternative amounts for disputed losses. The saving gets one, their difference, only when both
  // runs yield one.
  const [beforeIf, afterIf] = [zararDusulmezseKv(without), zararDusulmezseKv(deducted)];
  return {
    indirimsizVergi: zararSuphesiyle(marked(before), beforeIf),
    indirimliVergi: zararSuphesiyle(marked(after), afterIf),
    etki: zararSuphesiyle(marked(effect), beforeIf && afterIf && beforeIf.minus(afterIf)),
    asgariBaglayici,
    asgariSinif,
    uyarilar,
  };
}
