// Deferral of public debts, law 6183. A table that the ledger lacks is named, never guessed.
import { groupAmount } from '#shared/analiz/tablolar/balance/read.ts';
import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { TECIL_PARAM_CODES as CODES } from '#shared/parametre/codes.ts';
import type { ParameterReader } from '#shared/parametre/reader.ts';
import { formatInteger, formatRatio, formatTRY } from '#shared/text/display.ts';
import {
  kaldiracDerecesi as degreeOf,
  parseDereceler,
  parseSureBantlari,
  parseSureFaizTablosu,
} from '#shared/vergi/uyum/deferral-tables.ts';
import { type ComplianceTest, lackingParameters, notComputable, totalsOf } from './test.ts';

/**
 * Reads all limits and tables in one go, without judging them. A table that is lacking goes
 * through its parser like any other, and the articles below test what comes out before they use
 * it, so a missing table becomes a sentence in the answer instead of an error.
 */
const tablesOf = (ask: ParameterReader) => ({
  noDeferralFrom: ask.decimal(CODES.tecilYokEsik),
  bands: parseSureBantlari(ask.text(CODES.sureBantlari) ?? ''),
  longest: ask.decimal(CODES.azamiSure),
  mostCash: ask.decimal(CODES.nakitEsik),
  mostLiquidity: ask.decimal(CODES.likiditeEsik),
  leastLeverage: ask.decimal(CODES.kaldiracEsik),
  liquidityDegrees: parseDereceler(ask.text(CODES.likiditeDerece) ?? ''),
  leverageDegrees: parseDereceler(ask.text(CODES.kaldiracDerece) ?? ''),
  terms: parseSureFaizTablosu(ask.text(CODES.sureFaiz) ?? ''),
});
type Tables = ReturnType<typeof tablesOf>;

/**
 * The upper limit is tested before the bands, since a firm that liquid gets no deferral whatever
 * the bands say. A ratio equal to the limit is already refused.
 */
function article48(ratio: Decimal, { noDeferralFrom, bands, longest }: Tables): string {
  if (noDeferralFrom && ratio.gte(noDeferralFrom))
    return `Md. 48: likidite oranı ${formatRatio(noDeferralFrom)} ve üzerinde olduğu için tecil yapılmaz.`;
  // Without bands no term can be told, but the longest term is still worth naming if it is known.
  if (!bands)
    return `Md. 48: süre bantları tanımlı olmadığı için süre belirlenemedi${longest ? `; yasal üst sınır ${formatInteger(longest)} aydır` : ''}.`;
  // The first band whose limit isn't exceeded wins, so the bands have to stand in rising order. A
  // ratio equal to a limit belongs to that band.
  const band = bands.find(({ limit }) => ratio.lte(limit));
  if (!band) return 'Md. 48: likidite oranı süre bantlarının dışında kalıyor.';
  // The general maximum caps the band: a band of 24 months under a maximum of 18 would give 18.
  // Without a maximum the band stands as it is.
  return `Md. 48: en çok ${Math.min(band.months, longest?.toNumber() ?? band.months)} ay tecil edilebilir.`;
}

function article48A(
  liquidity: Decimal,
  leverage: Decimal,
  { liquidityDegrees, leverageDegrees, terms }: Tables,
): string {
  // The three tables work only together: degrees lead to a sum, and the sum leads to the terms.
  if (!liquidityDegrees || !leverageDegrees || !terms)
    return 'Md. 48/A: derece, süre ve faiz tabloları tanımlı olmadığı için süre ve faiz belirlenemedi.';
  // Each ratio gets a degree from its own table, and the sum picks the terms. Degrees 3 and 4, for
  // example, would choose the band with min ≤ 7 ≤ max.
  const [first, second] = [degreeOf(liquidity, liquidityDegrees), degreeOf(leverage, leverageDegrees)];
  const band =
    first && second && terms.find(({ min, max }) => first + second >= min && first + second <= max);
  // Reached when a ratio has no degree as well as when no band holds the sum.
  if (!band) return 'Md. 48/A: oranlar tanımlı tabloların dışında kalıyor.';
  // A band may offer several terms, each with its own interest factor; all are listed and the
  // choice is left to the reader.
  const choices = band.rows.map(
    ({ months, factor }) => `${months} ay (faiz katsayısı ${formatRatio(factor)})`,
  );
  return `Md. 48/A: derece ${first} + ${second}; ${choices.join(', ')}.`;
}

export const DEFERRAL_TEST: ComplianceTest = {
  code: 'TECIL_PUANI',
  name: 'Tecil değerlendirmesi',
  basis: '6183 sayılı Kanun md. 48 ve 48/A; Tahsilat Genel Tebliği (Seri: A Sıra No: 1)',
  evaluate({ sheet }, ask) {
    const tables = tablesOf(ask);
    const { assets, current, shortTerm, liabilities } = totalsOf(sheet);
    // Both totals serve as divisors below, so the ratios may be computed only after this check.
    if (!shortTerm.greaterThan(0) || !assets.greaterThan(0))
      return notComputable(
        'Kısa vadeli yabancı kaynak veya aktif toplamı pozitif olmadığı için oranlar hesaplanamadı.',
      );

    // Adds up groups of current assets only; the codes are looked up under 'DONEN'.
    const groups = (...codes: string[]) => sumOf(codes, (code) => groupAmount(sheet, 'DONEN', code));
    const detailLines: string[] = [];
    // Besides returning the quotient it writes a detail line, so the order of the calls below is
    // the order in which the reader sees them. Only the text is rounded to three digits; the
    // limits are compared with the full value.
    const ratio = (name: string, above: Decimal, below: Decimal) => {
      detailLines.push(
        `${name} = ${formatTRY(above)} / ${formatTRY(below)} = ${formatRatio(above.div(below), 3)}`,
      );
      return above.div(below);
    };
    // This ratio differs from the liquidity of article 48/A: it takes just groups 10, 12 and 13,
    // whereas the later one takes all current assets but stocks.
    const ordinary = article48(
      ratio(
        'Md. 48 likidite oranı (hazır değerler ve kısa vadeli alacaklar)',
        groups('10', '12', '13'),
        shortTerm,
      ),
      tables,
    );
    const cash = ratio(
      'Md. 48/A nakit oranı (hazır değerler ve menkul kıymetler)',
      groups('10', '11'),
      shortTerm,
    );
    const liquidity = ratio(
      'Md. 48/A likidite oranı (stoklar hariç dönen varlıklar)',
      current.minus(groups('15')),
      shortTerm,
    );
    const leverage = ratio('Md. 48/A kaldıraç oranı', liabilities, assets);

    const { mostCash, mostLiquidity, leastLeverage } = tables;
    // Checked only after the ratios, so that an answer about lacking parameters still shows them
    // along with the result under article 48. A limit of zero counts as present, because a Decimal
    // object is truthy.
    if (!mostCash || !mostLiquidity || !leastLeverage)
      return lackingParameters(ask, [...detailLines, ordinary]);
    detailLines.push(
      `Çok zor durum: nakit oranı en çok ${formatRatio(mostCash)}, likidite oranı en çok ${formatRatio(mostLiquidity)} ve kaldıraç oranı en az ${formatRatio(leastLeverage)}`,
    );
    // All three conditions must hold, and a ratio exactly on its limit meets it. One miss is
    // enough to leave only article 48.
    return cash.lte(mostCash) && liquidity.lte(mostLiquidity) && leverage.gte(leastLeverage)
      ? {
          status: 'DIKKAT',
          resultText: `Oranlar çok zor durum ölçütlerini karşılıyor. ${article48A(liquidity, leverage, tables)} ${ordinary}`,
          detailLines,
          action:
            'Vadesi geçen vergi borcu varsa md. 48/A şartlarını da kontrol ederek tecil başvurusunu değerlendirin.',
        }
      : {
          status: 'UYGUN',
          resultText: `Oranlar md. 48/A’daki çok zor durumu göstermiyor. ${ordinary}`,
          detailLines,
          action: 'Tecil gerekirse md. 48 kapsamında başvurun; kararı idare verir.',
        };
  },
};
