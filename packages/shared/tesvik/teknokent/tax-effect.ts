/*
 * Runs the same corporate tax calculation twice, once without and once with the exempt income as
 * an extra item, and reports the difference as what the exemption saves. Liability to income tax,
 * a missing book profit or a missing exempt income ends the work before either run, with a stated
 * reason instead of an assumed zero. Both runs share one set of inputs and one parameter set, so
 * that the exemption alone can move the result. The taxes and the effect then get separate
 * certainty levels, because a gap that blurs both taxes can cancel out in their difference.
 */
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { estimated, type Figure, figure, missing, partial } from '../../money/figure.ts';
import { minorToDecimal } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { lawDayOf } from '../../parametre/tax-year.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import type { KurumTuru } from '../../vergi/corporation-kinds.ts';
import { sifirAlti } from '../../vergi/hesap/arithmetic.ts';
import { kalemOf, uyarilarOf, type VergiSonuc } from '../../vergi/hesap/result.ts';
import { zararDusulmezseKv, zararSuphesiyle } from '../../vergi/kurumlar/disputed-losses.ts';
import { hesaplaKurumlarVergisi, type KurumlarGirdisi } from '../../vergi/kurumlar/kurumlar.ts';

/**
 * Identifies the exemption's entry in asgariKalemleri, which only the second run receives.
 */
export const TGB_ASGARI_KALEM_KODU = 'tgb';

/** Amounts of the calculation file, in kuruş; none where nothing was entered. */
export interface TgbTaxInput {
  corporateType: KurumTuru;
  /**
   * Null ends the calculation, whereas an entered zero is a valid profit and is calculated.
   */
  bookProfitMinor: number | null;
  /**
   * Null counts as zero in the sums but leaves both taxes partial.
   */
  kkegMinor: number | null;
  /**
   * Null counts as zero here and in the two fields below, without lowering the certainty of the
   * result.
   */
  pastLossesMinor: number | null;
  otherNonDeductibleMinor: number | null;
  otherDeductibleMinor: number | null;
}

interface Request extends TgbTaxInput {
  year: number;
  exemptIncomeMinor: number | null;
  /** Of the exempt activity, which lowers no other income (KVK art. 5/3). */
  lossMinor?: number;
  /** A person's tax depends on all of his income. */
  ofIncomeTax?: boolean;
  /** No minimum tax yet. */
  inFirstYears?: boolean;
}

export interface TgbTaxEffect {
  /**
   * Both runs are null if the calculation stopped before them; if only a rate was lacking they are
   * kept, so that their details stay readable.
   */
  normal: VergiSonuc | null;
  exempt: VergiSonuc | null;
  normalTax: Figure;
  exemptTax: Figure;
  effect: Figure;
  /**
   * Speaks of the run with the exemption only; it is also false where nothing could be calculated.
   */
  minimumBinding: boolean;
  warnings: string[];
}

const lira = (minor: number | null) => (minor === null ? ZERO : minorToDecimal(minor));

/** What the exemption saves: the corporate tax without it less the tax with it. */
export function tgbTaxEffect(input: Request, set: ParameterSet): TgbTaxEffect {
  const { bookProfitMinor, exemptIncomeMinor } = input;
  // Builds the result for each early exit: the three figures share one missing value that carries
  // the reason and the names of what is lacking.
  const unknown = (
    reason: string,
    names: readonly string[],
    runs: Pick<TgbTaxEffect, 'normal' | 'exempt'> = { normal: null, exempt: null },
  ): TgbTaxEffect => {
    const none = missing(`Vergi etkisi hesaplanamadı: ${reason}`, [], names, 'para');
    return { ...runs, normalTax: none, exemptTax: none, effect: none, minimumBinding: false, warnings: [] };
  };
  // Comes before the checks of the amounts, so that a person subject to income tax gets this
  // reason even if amounts are lacking too.
  if (input.ofIncomeTax)
    return unknown(
      'kazanç kurumlar vergisine değil, gelir vergisine girer. Gelir Vergisi hesabını istisnayla ve istisnasız yapıp farkına bakın.',
      ['gelir vergisi'],
    );
  if (bookProfitMinor === null)
    return unknown('ticari bilanço kârı girilmemiş; sıfır varsayılmadı.', ['ticari bilanço kârı']);
  if (exemptIncomeMinor === null) return unknown('istisna kazanç hesaplanamadı.', ['istisna kazanç']);

  const profit = minorToDecimal(bookProfitMinor);
  const exemptIncome = minorToDecimal(exemptIncomeMinor);
  // The activity's loss is added back beside the non-deductible expenses: a profit of 1,000 that
  // already bears a loss of 100 is taxed as 1,100.
  const common: KurumlarGirdisi = {
    yil: input.year,
    degerGunu: lawDayOf(input.year),
    kurumTuru: input.corporateType,
    ilkHesapDonemleri: input.inFirstYears,
    ticariBilancoKari: profit,
    kkeg: lira(input.kkegMinor).plus(lira(input.lossMinor ?? null)),
    gecmisYilZararlari: lira(input.pastLossesMinor),
    asgaridenDusulemeyenIstisnalar: lira(input.otherNonDeductibleMinor),
    asgaridenDusulebilirIstisnalar: lira(input.otherDeductibleMinor),
  };
  const item = {
    kod: TGB_ASGARI_KALEM_KODU,
    tutar: exemptIncome,
    not: 'TGB kazanç istisnası (4691 geçici 2)',
  };
  const normal = hesaplaKurumlarVergisi(common, { defter: set });
  const exempt = hesaplaKurumlarVergisi({ ...common, asgariKalemleri: [item] }, { defter: set });
  const runs = [normal, exempt];
  const [before, after] = runs.map((run) => kalemOf(run, 'odenecekKv')?.value);
  // Decimals are objects, so a tax of zero passes this check; only an absent value stops here.
  // Both runs may lack the same code, hence the Set.
  if (!before || !after)
    return unknown(
      'gerekli yasal parametre (kurumlar vergisi oranı ya da asgari vergi oranı) defterde bulunamadı. Parametreler ekranına kaynaklı kayıt ekleyin.',
      [...new Set(runs.flatMap(({ eksikParametreler }) => eksikParametreler.map(({ code }) => code)))],
      { normal, exempt },
    );

  const sources = [
    src('girdi', 'ticari_kar', 'Ticari bilanço kârı', { amount: profit }),
    src('girdi', 'istisna_kazanc', 'TGB istisna kazancı', { amount: exemptIncome }),
  ];
  const saved = before.minus(after);
  const minimumBinding = exempt.bilgiler.asgariKvBaglayici === true;
  // Every company has some; they raise both taxes alike, unless the exemption has met a limit.
  const lacking = input.kkegMinor === null ? ['kanunen kabul edilmeyen gider'] : [];
  const tax = (value: Decimal) =>
    lacking.length ? partial(value, sources, lacking, 'para') : figure(value, sources, { unit: 'para' });
  const effect = sifirAlti(saved);
  // An unconfirmed parameter outranks the other cases. Otherwise unknown expenses matter only at a
  // limit: at a rate of 25 %, another 100 of them raises both taxes by 25 and leaves the
  // difference alone, but not once the minimum binds or the tax with the exemption is zero.
  const effectFigure = runs.some(({ dogrulanmali }) => dogrulanmali)
    ? estimated(
        effect,
        sources,
        'Kullanılan yasal parametrelerden en az biri onaylanmamış (doğrulanmalı); sonuç ön değerlendirmedir.',
        'para',
      )
    : minimumBinding || after.isZero()
      ? tax(effect)
      : figure(effect, sources, { unit: 'para' });
  // The taxes and the effect are each set beside their counterpart from the disputed-loss
  // calculation. The effect needs both counterparts, as it is a difference.
  const [beforeIf, afterIf] = [zararDusulmezseKv(normal), zararDusulmezseKv(exempt)];
  return {
    normal,
    exempt,
    normalTax: zararSuphesiyle(tax(before), beforeIf),
    exemptTax: zararSuphesiyle(tax(after), afterIf),
    effect: zararSuphesiyle(effectFigure, beforeIf && afterIf && sifirAlti(beforeIf.minus(afterIf))),
    minimumBinding,
    warnings: [
      ...(minimumBinding
        ? [
            'Asgari kurumlar vergisi istisnalı hesapta bağlayıcı oldu; vergi etkisi, istisna kazanç ile kurumlar vergisi oranının çarpımından küçüktür.',
          ]
        : []),
      ...uyarilarOf({ 'İstisnasız vergi': normal, 'İstisnalı vergi': exempt }),
    ],
  };
}
