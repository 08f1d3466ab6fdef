// A company's points on a rating schedule. What can't be scored says why, and keeps the grade from being given.
import { D, Decimal, HUNDRED, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing, partial } from '../../money/figure.ts';
import { mergeSources } from '../../money/merge-sources.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { readDecimal } from '../../text/display.ts';
import {
  RATING_BIRIM_ETIKETLERI,
  type RatingBirimi,
  type RatingTemplate,
  type RatingTemplateRow,
} from './template.ts';

/** By row code: the chosen answer, and the typed value. */
export type RatingInputs = Record<'nitel' | 'elle', Readonly<Record<string, string>>>;

export interface RatedRun {
  id: string;
  donem: string;
  /**
   * A ratio with the unit % is held as a fraction, 0.08 for 8%.
   */
  ratios: ReadonlyMap<string, { value: string | null; unit: string; status: string }>;
}

/**
 * A row is either tamam, with points and no neden, or eksik, with a neden and a missing puan. An
 * eksik row can still have a deger, when the value was read but no band holds it.
 */
export interface ScoredRow extends Pick<RatingTemplateRow, 'kod' | 'ad' | 'grup' | 'tur' | 'agirlik'> {
  kaynakMetni: string;
  girdi: 'oran' | 'elle' | 'nitel';
  birim: RatingBirimi | null;
  deger: Figure | null;
  secim: string | null;
  secenekler: { etiket: string; puan: string }[];
  puan: Figure;
  durum: 'tamam' | 'eksik';
  neden: string | null;
}

/**
 * scoreRow tells the two kinds apart by whether the key neden is there, so a scored outcome must
 * not carry it, not even as null.
 */
type Outcome = Partial<Pick<ScoredRow, 'kaynakMetni' | 'deger' | 'secim'>> &
  ({ neden: string } | { points: string; sources: readonly SourceRef[]; estimated?: boolean | undefined });
/**
 * A neden means that there was nothing fit to read; a null value means that something was there
 * but wasn't a number.
 */
type Reading = { neden: string } | { value: Decimal | null; source: SourceRef; estimated?: boolean };

const UNIT_WORDS: Readonly<Record<string, RatingBirimi>> = { '%': 'yuzde', kat: 'kat', gün: 'gun', TL: 'tl' };

function ratioReading(code: string, unit: RatingBirimi, run: RatedRun | null): Reading {
  if (!run) return { neden: 'Bu şirket için analiz çalıştırması olmadığından oran okunamadı.' };
  const ratio = run.ratios.get(code);
  if (!ratio) return { neden: `${code} oranı analiz sonuçlarında bulunamadı.` };
  if (ratio.value === null || ratio.status === 'NOT_CALCULABLE' || ratio.status === 'INSUFFICIENT_DATA')
    return { neden: `${code} oranı analizde hesaplanamadığı için puanlanamadı.` };
  // A ratio in another unit is refused and not converted, because the bands are stated in the
  // template's unit. A unit that UNIT_WORDS doesn't know gives undefined and is refused too.
  if (UNIT_WORDS[ratio.unit] !== unit)
    return {
      neden: `Şablon birimi (${RATING_BIRIM_ETIKETLERI[unit]}) ile analizdeki oran birimi (${ratio.unit}) uyuşmadığı için puanlanamadı.`,
    };
  // Bands for percentages are stated in whole percent, so 0.08 becomes 8 before it is compared.
  return {
    value: readDecimal(ratio.value)?.times(unit === 'yuzde' ? HUNDRED : 1) ?? null,
    source: src('kayit', run.id, `${run.donem} analizi · ${code}`, { table: 'analysis_runs' }),
    estimated: ratio.status === 'ESTIMATED',
  };
}

/**
 * Blank text counts as not entered. A decimal comma is accepted, so 12,5 is read as 12.5. A
 * percentage is taken as typed, 8 for 8%, without the factor of 100 that ratioReading applies.
 */
const typedReading = ({ kod, ad }: RatingTemplateRow, typed: string | undefined): Reading =>
  typed?.trim()
    ? {
        value: readDecimal(typed.trim().replace(',', '.')),
        source: src('girdi', `elle:${kod}`, `${ad} · elle girilen değer`),
      }
    : { neden: 'Bu satırın değeri henüz girilmedi.' };

/**
 * The lower bound belongs to the band and the upper one doesn't, so where one band ends at 10 and
 * the next begins there, 10 falls in the next. A missing bound leaves that side open, and the
 * first band that fits wins.
 */
export const esikPuani = (
  bands: NonNullable<RatingTemplateRow['esikler']>,
  value: Decimal,
): string | undefined =>
  bands.find(({ alt, ust }) => !(alt && value.lessThan(alt)) && !(ust && value.gte(ust)))?.puan;

function nicelSatir(row: RatingTemplateRow, inputs: RatingInputs, run: RatedRun | null): Outcome {
  const { kaynak, esikler } = row;
  if (!kaynak || !esikler?.length) return { neden: 'Satırın kaynağı veya eşik tablosu şablonda yok.' };
  const { tur, kod = '', birim } = kaynak;
  const kaynakMetni = tur === 'oran' ? `Analiz oranı ${kod}` : 'Elle girilen değer';
  const reading =
    tur === 'oran' ? ratioReading(kod, birim, run) : typedReading(row, ownValue(inputs.elle, row.kod));
  if ('neden' in reading) return { kaynakMetni, ...reading };
  const { value, source, estimated } = reading;
  if (!value) return { kaynakMetni, neden: 'Değer sayı olarak okunamadı.' };
  const deger = figure(value, [source], {
    unit: birim === 'tl' ? 'para' : 'oran',
    status: estimated ? 'tahmini' : 'kesin',
  });
  const points = esikPuani(esikler, value);
  // Points are text, so a band worth '0' is truthy and still scores the row.
  if (points) return { kaynakMetni, deger, points, sources: [source], estimated };
  const shown = `${value.toDecimalPlaces(2)} ${RATING_BIRIM_ETIKETLERI[birim]}`;
  return {
    kaynakMetni,
    deger,
    neden: `Değer (${shown}) şablonun eşik tablosundaki aralıkların dışında kaldı; puanlanamadı.`,
  };
}

/** A row's code comes from a file, and may be the name of something that every object has. */
export const ownValue = (values: Readonly<Record<string, string>>, code: string): string | undefined =>
  Object.hasOwn(values, code) ? values[code] : undefined;

function nitelSatir({ kod, ad, secenekler = [] }: RatingTemplateRow, inputs: RatingInputs): Outcome {
  const secim = ownValue(inputs.nitel, kod) || null;
  const told = { kaynakMetni: 'Kullanıcı seçimi', secim };
  if (!secim) return { ...told, neden: 'Bu satır için seçim yapılmadı.' };
  // Answers are matched by label, so renaming an option in the template makes an earlier answer
  // invalid; the row still returns it as secim.
  const option = secenekler.find(({ etiket }) => etiket === secim);
  if (!option) return { ...told, neden: 'Kayıtlı seçim şablondaki seçeneklerden biri değil; yeniden seçin.' };
  return { ...told, points: option.puan, sources: [src('girdi', `nitel:${kod}`, `${ad} · seçim`)] };
}

function scoreRow(row: RatingTemplateRow, inputs: RatingInputs, run: RatedRun | null): ScoredRow {
  const { kod, ad, grup, tur, agirlik, kaynak, secenekler = [] } = row;
  const outcome = tur === 'nitel' ? nitelSatir(row, inputs) : nicelSatir(row, inputs, run);
  const { kaynakMetni = '', deger = null, secim = null } = outcome;
  const own = src('parametre', `sablon:${kod}`, `Şablon satırı ${kod} · ${ad}`);
  return {
    kod,
    ad,
    grup,
    tur,
    agirlik,
    kaynakMetni,
    deger,
    secim,
    secenekler,
    girdi: tur === 'nitel' ? 'nitel' : (kaynak?.tur ?? 'elle'),
    birim: kaynak?.birim ?? null,
    ...('neden' in outcome
      ? { durum: 'eksik', neden: outcome.neden, puan: missing(outcome.neden, [own], [ad], 'puan') }
      : {
          durum: 'tamam',
          neden: null,
          puan: figure(outcome.points, [own, ...outcome.sources], {
            unit: 'puan',
            status: outcome.estimated ? 'tahmini' : 'kesin',
          }),
        }),
  };
}

function totalOf(rows: readonly ScoredRow[]): Figure {
  // groupBy leaves out a key that no row has, hence the two defaults.
  const { tamam = [], eksik = [] } = Object.groupBy(rows, (row) => row.durum);
  const names = eksik.map((row) => row.ad);
  if (!tamam.length)
    return missing('Hiçbir satırın puanı hesaplanamadığı için toplam yok.', [], names, 'puan');
  const sum = Decimal.sum(...tamam.map((row) => row.puan.value ?? ZERO));
  const sources = mergeSources(tamam.flatMap((row) => row.puan.sources));
  // One estimated row makes the whole total an estimate.
  const status = tamam.some((row) => row.puan.status === 'tahmini') ? 'tahmini' : 'kesin';
  if (!eksik.length) return figure(sum, sources, { unit: 'puan', status });
  return partial(
    sum,
    sources,
    names,
    'puan',
    `Kısmi toplam: ${eksik.length} satırın puanı bilinmediği için toplam eksiktir.`,
  );
}

function gradeOf(
  { notlar }: RatingTemplate,
  { value, status }: Figure,
): Record<'etiket' | 'neden', string | null> {
  const none = (neden: string) => ({ etiket: null, neden });
  if (!notlar?.length) return none('Şablonda toplam puana göre not tablosu yok; not üretilmedi.');
  // A total of 0 is a truthy Decimal, so it can still earn a grade; a null or partial total can't.
  if (!value || status === 'kismi')
    return none('Tüm satırların puanı bilinmeden not verilmez (Bilgi bekleniyor).');
  // The grades are tried from the highest minimum down, on a copy that leaves the template's order
  // alone. With A from 8 and B from 5, a total of 7 earns B.
  const earned = notlar
    .toSorted((a, b) => D(b.minPuan).comparedTo(a.minPuan))
    .find(({ minPuan }) => value.gte(minPuan));
  if (earned) return { etiket: earned.etiket, neden: null };
  return none('Toplam puan, şablondaki en düşük not sınırının altında kaldığı için not belirlenemedi.');
}

/**
 * Without a run the rows that read a ratio become eksik, while typed and chosen ones can still be
 * scored.
 */
export function degerlendirRating(template: RatingTemplate, inputs: RatingInputs, run: RatedRun | null) {
  const satirlar = template.satirlar.map((row) => scoreRow(row, inputs, run));
  const toplam = totalOf(satirlar);
  // The weights of unscored rows count too, so enYuksek doesn't shrink when data is missing.
  const weights = Decimal.sum(...satirlar.map((row) => row.agirlik));
  const enYuksek = figure(weights, [], { unit: 'puan', note: 'Şablondaki satır ağırlıklarının toplamıdır.' });
  return { satirlar, toplam, enYuksek, not: gradeOf(template, toplam) };
}
