// The one comparison of two books: items with an amount on each side become lines that agree, differ or can't be told.
import type { KarsilastirmaSatirDurumu } from '#shared/karsilastirma/kinds.ts';
import { combineDiff } from '#shared/money/combine.ts';
import { D, type Decimal, ZERO } from '#shared/money/decimal.ts';
import { defined } from '#shared/money/defined.ts';
import { type Figure, figure, missing } from '#shared/money/figure.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';
import { formatInteger, formatTRY } from '#shared/text/display.ts';
import { compareText } from '#shared/text/folding.ts';

/**
 * In lira and inclusive, for the pair's difference as well as for an amount that stands on one
 * side alone.
 */
export const KARSILASTIRMA_TOLERANSI = defined(
  '1',
  'Beyannameler ve listeler kuruşları ayrı ayrı yuvarlar.',
  '2025-01-01',
);
/**
 * Cuts only the lines in satirlar; tumSatirlar and the summary still cover all of them.
 */
export const KARSILASTIRMA_SATIR_SINIRI = defined(
  { sonuc: 500 },
  'Saklanan sonucun küçük kalması için.',
  '2025-01-01',
);
export const toleransTl = (): Decimal => D(KARSILASTIRMA_TOLERANSI.value);

/**
 * Serves twice: as the first sort key, and in farkliMi, where rank 0 means that the line differs.
 * Giving a status another rank therefore changes the counts and totals too.
 */
const DURUM_SIRASI: Readonly<Record<KarsilastirmaSatirDurumu, number>> = {
  fark: 0,
  yalniz_sol: 0,
  yalniz_sag: 0,
  karsilastirilamadi: 1,
  uyumlu: 2,
};
const CITED_LINES = 5;

/**
 * One item to compare. With an amount on both sides they are subtracted, with one it is reported
 * as missing from the other book, and with none the item gives no line.
 */
export interface KarsilastirmaKalemi {
  anahtar: string;
  etiket: string;
  /**
   * An item without a group counts as a group of its own, under its key, when differing groups are
   * counted.
   */
  grup?: string;
  /** None when that book has no such item. */
  sol: Figure | null;
  sag: Figure | null;
  not?: string | undefined;
  /** Why a difference would prove nothing. It is then named as one that can't be told. */
  aciklanan?: string | undefined;
}

interface Sides {
  solEtiket: string;
  sagEtiket: string;
}

export interface KarsilastirmaGirdisi<Tur extends string> extends Sides {
  tur: Tur;
  kalemler: readonly KarsilastirmaKalemi[];
  kaynakEtiketi?: string | null | undefined;
  notlar?: readonly string[] | undefined;
  bosNeden?: string | undefined;
}

export interface KarsilastirmaSatiri {
  anahtar: string;
  etiket: string;
  grup: string | null;
  sol: Figure;
  sag: Figure;
  /** Left less right. */
  fark: Figure;
  durum: KarsilastirmaSatirDurumu;
  neden: string;
}

export interface KarsilastirmaSonucu<Tur extends string = string> extends Sides {
  tur: Tur;
  /**
   * 'hesaplandi' as soon as one line agrees or differs; 'eksik' when there are no lines or none
   * could be told.
   */
  durum: 'hesaplandi' | 'eksik';
  neden: string | null;
  kaynakEtiketi: string | null;
  satirlar: KarsilastirmaSatiri[];
  gizlenenSatir: number;
  /** For the findings; never stored or sent. */
  tumSatirlar: KarsilastirmaSatiri[];
  ozet: ReturnType<typeof ozetle>;
  notlar: string[];
}

const unknown = (note: string, sources: readonly SourceRef[] = [], names: readonly string[] = []) =>
  missing(note, sources, names, 'para');
/**
 * An estimate is left out even though it has a value. Other statuses, a partial amount among them,
 * are compared.
 */
const comparable = ({ value, status }: Figure) => value !== null && status !== 'tahmini';

/**
 * An unknown difference counts as zero here, so a zero doesn't prove that the sides agree; the
 * status tells.
 */
export const mutlakFark = ({ fark }: Pick<KarsilastirmaSatiri, 'fark'>): Decimal => fark.value?.abs() ?? ZERO;
export const farkliMi = ({ durum }: KarsilastirmaSatiri): boolean => DURUM_SIRASI[durum] === 0;
/** Also where both amounts are known and what parts them is explained. */
export const farksizMi = ({ durum, sol, sag }: KarsilastirmaSatiri): boolean =>
  durum === 'uyumlu' || (durum === 'karsilastirilamadi' && comparable(sol) && comparable(sag));

/**
 * Expects a pair that can't be compared. The left side's reason goes first, and the last line is
 * reached only when both values are known, so one of them must be an estimate.
 */
function whyNot(sol: Figure, sag: Figure): string {
  if (sol.value === null) return sol.note ?? 'Sol taraftaki tutar bilinmiyor.';
  if (sag.value === null) return sag.note ?? 'Sağ taraftaki tutar bilinmiyor.';
  return 'Taraflardan biri tahmini olduğu için fark hesaplanmadı.';
}

/**
 * Takes the right amount from the left one. A difference of exactly 1 still agrees, and when
 * either side is unknown or estimated the result keeps the sources of both.
 */
export function farkHesapla(
  sol: Figure,
  sag: Figure,
  etiket: string,
): { fark: Figure; durum: 'uyumlu' | 'fark' | 'karsilastirilamadi' } {
  if (!comparable(sol) || !comparable(sag))
    return { fark: unknown(whyNot(sol, sag), [...sol.sources, ...sag.sources]), durum: 'karsilastirilamadi' };
  const fark = combineDiff(sol, sag, 'para', etiket);
  return { fark, durum: mutlakFark({ fark }).lte(toleransTl()) ? 'uyumlu' : 'fark' };
}

type Verdict = Pick<KarsilastirmaSatiri, 'fark' | 'durum' | 'neden'>;

function ofPair(
  sol: Figure,
  sag: Figure,
  { etiket, aciklanan }: KarsilastirmaKalemi,
  { solEtiket, sagEtiket }: Sides,
): Verdict {
  const { fark, durum } = farkHesapla(sol, sag, etiket);
  // An explanation matters only where there is a difference; amounts that agree stay 'uyumlu'. The
  // difference becomes unknown but both amounts stay on the line, by which farksizMi recognises
  // the case.
  if (aciklanan && durum === 'fark')
    return {
      fark: unknown(aciklanan, [...sol.sources, ...sag.sources]),
      durum: 'karsilastirilamadi',
      neden: aciklanan,
    };
  // The amount is shown without its sign, since the last word carries the direction: -400 against
  // 1000 reads as 1.400,00 ₺ eksik.
  const reasons = {
    karsilastirilamadi: fark.note ?? '',
    uyumlu: `${solEtiket} ile ${sagEtiket} tutarı uyumlu; fark yuvarlama sınırında.`,
    fark: `${solEtiket} tutarı ${sagEtiket} tutarından ${formatTRY(mutlakFark({ fark }))} ${fark.value?.isNegative() ? 'eksik.' : 'fazla.'}`,
  };
  return { fark, durum, neden: reasons[durum] };
}

function ofOneSide(present: Figure, isLeft: boolean, { solEtiket, sagEtiket }: Sides): Verdict {
  const [here, there] = isLeft ? [solEtiket, sagEtiket] : [sagEtiket, solEtiket];
  const { value, sources } = present;
  // The null check also narrows the type for the lines below, which comparable can't do.
  if (value === null || !comparable(present)) {
    const neden = present.note ?? `${here} tutarı bilinmediği için karşılaştırılamadı.`;
    return { fark: unknown(neden, sources), durum: 'karsilastirilamadi', neden };
  }
  // The difference is set to 0 rather than to the small amount itself, so 0.5 on one side leaves
  // nothing.
  if (value.abs().lte(toleransTl()))
    return {
      fark: figure(0, sources, { unit: 'para' }),
      durum: 'uyumlu',
      neden: `tutar sıfır olduğu için ${there} tarafında karşılığı aranmadı.`,
    };
  // An amount on the right is negated to keep the rule of left less right; the text shows it with
  // its own sign.
  return {
    fark: { ...present, value: isLeft ? value : value.neg() },
    durum: isLeft ? 'yalniz_sol' : 'yalniz_sag',
    neden: `yalnız ${here} tarafında var (${formatTRY(value)}); ${there} tarafında karşılığı bulunamadı.`,
  };
}

/**
 * Returns a list so that flatMap drops an item with no amounts, which then isn't counted either.
 * The verdict's reason is taken out of the spread to put the label before it and the item's note
 * after it.
 */
function satirOlustur(kalem: KarsilastirmaKalemi, sides: Sides): KarsilastirmaSatiri[] {
  const { anahtar, etiket, grup, sol, sag, not } = kalem;
  const present = sol ?? sag;
  if (!present) return [];
  const { neden, ...verdict } =
    sol && sag ? ofPair(sol, sag, kalem, sides) : ofOneSide(present, sol !== null, sides);
  const absent = (side: string) => unknown(`${side} tarafında bu kalem yok.`, [], [side]);
  return [
    {
      anahtar,
      etiket,
      grup: grup ?? null,
      sol: sol ?? absent(sides.solEtiket),
      sag: sag ?? absent(sides.sagEtiket),
      ...verdict,
      neden: `${etiket}: ${neden}${not ? ` ${not}` : ''}`,
    },
  ];
}

/**
 * Needs the full list, before it is cut. Lines that agree are what remains after the differing and
 * the untold ones, which can't overlap because each line has one status.
 */
function ozetle(lines: readonly KarsilastirmaSatiri[], bosNeden: string) {
  const differing = lines.filter(farkliMi);
  const untold = lines.filter(({ durum }) => durum === 'karsilastirilamadi');
  const counts = {
    satirSayisi: lines.length,
    uyumluSayisi: lines.length - differing.length - untold.length,
    farkSayisi: differing.length,
    farkliGrupSayisi: new Set(differing.map(({ grup, anahtar }) => grup ?? anahtar)).size,
    karsilastirilamayanSayisi: untold.length,
  };
  // Also true for an empty list, where both lengths are 0 and bosNeden gives the reason. The
  // figures are then unknown, because a zero would look like books that agree.
  if (untold.length === lines.length) {
    const none = unknown(
      untold[0]
        ? (untold[0].fark.note ?? 'Karşılaştırılabilen satır olmadığı için fark hesaplanamadı.')
        : bosNeden,
    );
    return { ...counts, enBuyukFark: none, toplamMutlakFark: none };
  }
  const [largest] = differing.toSorted((a, b) => mutlakFark(b).cmp(mutlakFark(a)));
  // The total cites only the first differing lines, in the order of the input, and names a source
  // once even if several lines share it.
  const cited = differing.slice(0, CITED_LINES).flatMap(({ fark }) => fark.sources);
  return {
    ...counts,
    enBuyukFark: figure(largest ? mutlakFark(largest) : 0, largest?.fark.sources, { unit: 'para' }),
    toplamMutlakFark: figure(
      differing.reduce((sum, line) => sum.plus(mutlakFark(line)), ZERO),
      [...new Map(cited.map((source) => [`${source.kind} ${source.id}`, source])).values()],
      {
        unit: 'para',
        ...(untold.length > 0 && {
          status: 'kismi',
          note: `${formatInteger(untold.length)} satır karşılaştırılamadığı için toplam kısmidir.`,
        }),
      },
    ),
  };
}

export function karsilastir<Tur extends string>(girdi: KarsilastirmaGirdisi<Tur>): KarsilastirmaSonucu<Tur> {
  const {
    tur,
    solEtiket,
    sagEtiket,
    kaynakEtiketi = null,
    notlar = [],
    bosNeden = 'Karşılaştırılacak kalem bulunamadı.',
  } = girdi;
  const lines = girdi.kalemler.flatMap((kalem) => satirOlustur(kalem, girdi));
  const ozet = ozetle(lines, bosNeden);
  // Differing lines come first and the largest of them lead, so the cut hits agreeing lines before
  // differing ones. The key settles ties.
  const sorted = lines.toSorted(
    (a, b) =>
      DURUM_SIRASI[a.durum] - DURUM_SIRASI[b.durum] ||
      mutlakFark(b).cmp(mutlakFark(a)) ||
      compareText(a.anahtar, b.anahtar),
  );
  const limit = KARSILASTIRMA_SATIR_SINIRI.value.sonuc;
  // With 502 lines and a limit of 500 this is 2; with fewer lines than the limit it stays 0 and no
  // note is added.
  const gizlenenSatir = Math.max(sorted.length - limit, 0);
  const cut = `Liste en fazla ${formatInteger(limit)} satır gösterir; ${formatInteger(gizlenenSatir)} satır gösterilmedi. Sayılar ve toplamlar tüm satırları kapsar.`;
  const compared = ozet.farkSayisi + ozet.uyumluSayisi > 0;
  return {
    tur,
    durum: compared ? 'hesaplandi' : 'eksik',
    neden: compared ? null : (lines[0]?.neden ?? bosNeden),
    solEtiket,
    sagEtiket,
    kaynakEtiketi,
    satirlar: sorted.slice(0, limit),
    gizlenenSatir,
    tumSatirlar: sorted,
    ozet,
    notlar: gizlenenSatir ? [...notlar, cut] : [...notlar],
  };
}

/** The result of a comparison that could not start, since a whole book is missing. */
export const eksikSonuc = <Tur extends string>(
  tur: Tur,
  solEtiket: string,
  sagEtiket: string,
  bosNeden: string,
  kaynakEtiketi?: string | null,
): KarsilastirmaSonucu<Tur> =>
  karsilastir({ tur, solEtiket, sagEtiket, kalemler: [], bosNeden, kaynakEtiketi });
