/*
 * Turns prepared invoices into the rows, totals and finished lists of a refund file. satirOlustur
 * makes one row of one invoice, rowsOf does so for a whole direction, and invoiceList puts totals,
 * a count and a state on rows that its caller has already chosen. missingList gives the same shape
 * where there is nothing to show, and the remaining functions word the reasons and the source
 * beside it. No state is kept between calls; the generators yield so that long lists are worked
 * off in parts.
 */
import type { IadeDosyaListesi, IadeListeSatiri } from '../../contracts/beyanname/kdv-iade-dosya.ts';
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { figure, missing, partial } from '../../money/figure.ts';
import { minorToDecimal, sumMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { formatInteger, formatMoneyMinor } from '../../text/display.ts';
import { type FigureDto, toFigureDto } from '../../wire/figure-dto.ts';
import { isLira, withReturnSign } from '../efatura/lira.ts';
import { type IadeListeKodu, KDV_IADE_LISTE_TANIMLARI, LISTE_DAYANAGI } from './definitions.ts';
import { type HazirFatura, inLira, sayilanKdv, type TutarFarki, type YonOzeti } from './pool.ts';

/** A list with all its rows. */
export type IadeListesi = Omit<IadeDosyaListesi, 'satirSayisi' | 'kesildi'>;

/**
 * Overrides are spread last, so even a null among them replaces the computed field. Amounts given
 * that way must already be in lira and carry the sign of a return, since nothing converts them
 * afterwards. The base arrives in lira as matrahTl; VAT and withholding still pass through inLira.
 */
export function satirOlustur(
  { fatura, matrahTl }: HazirFatura,
  overrides: Partial<IadeListeSatiri> = {},
): IadeListeSatiri {
  const { kaynak, ettn, belgeNo, tarih, karsiVkn, karsiUnvan, malHizmet, iade } = fatura;
  const { kdvMinor, tevkifatMinor } = sayilanKdv(fatura);
  // Whoever returns goods issues the invoice, so a return among the purchases is of goods that the
  // company had sold, and the other way round.
  const returned = fatura.yon === 'alis' ? 'satistanIade' : 'alistanIade';
  return {
    kaynak,
    ettn,
    belgeNo,
    tarih,
    karsiVkn,
    karsiUnvan,
    malHizmet,
    iade,
    istisnaKodu: null,
    matrahMinor: withReturnSign(matrahTl, iade),
    kdvMinor: withReturnSign(inLira(fatura, kdvMinor), iade),
    tevkifatMinor: withReturnSign(inLira(fatura, tevkifatMinor), iade),
    indirimDonemi: tarih.slice(0, 7),
    iadeYonu: iade ? returned : null,
    dovizli: !isLira(fatura.paraBirimi),
    dogrulanmali: fatura.dogrulanmali || kdvMinor === null,
    ...overrides,
  };
}

export function* rowsOf({ hazir }: YonOzeti): Steps<IadeListeSatiri[]> {
  const rows: IadeListeSatiri[] = [];
  // The rows keep the order of hazir, and the array is complete only once the generator has run to
  // its end.
  yield* forEachInSteps(hazir, (invoice) => rows.push(satirOlustur(invoice)));
  return rows;
}

/** The sum of the amounts that are known; `what` names those that aren't. */
export function totalOf(amounts: readonly (number | null)[], sources: SourceRef[], what: string): FigureDto {
  const sum = minorToDecimal(sumMinor(amounts));
  // Only null counts as lacking; zero is a known amount. Of 100, null and 250 one is lacking, so
  // the figure is partial and its note speaks of one invoice.
  const lacking = amounts.filter((minor) => minor === null).length;
  return toFigureDto(
    lacking
      ? partial(sum, sources, [`${formatInteger(lacking)} faturanın ${what} tutarı`], 'para')
      : figure(sum, sources, { unit: 'para' }),
  );
}

const headOf = (kod: IadeListeKodu) => ({
  kod,
  ad: KDV_IADE_LISTE_TANIMLARI.value[kod].ad,
  dayanak: LISTE_DAYANAGI,
});

/**
 * The falsy members are what "count && text" leaves when there is nothing to tell, so callers can
 * write their conditions straight into the array.
 */
type Reason = string | number | false | null;

/**
 * [0, 'A.', null, 'B.'] gives "A. B."; where nothing is left the result is null, not an empty
 * text.
 */
export const joinedReasons = (reasons: readonly Reason[]): string | null =>
  reasons.filter(Boolean).join(' ') || null;

/** A list of invoices with its totals; whatever has a reason is to be verified. */
export function* invoiceList(
  kod: IadeListeKodu,
  satirlar: IadeListeSatiri[],
  {
    kaynakOzeti,
    reasons,
    withWithholding,
  }: { kaynakOzeti: string; reasons: readonly Reason[]; withWithholding?: boolean },
): Steps<IadeListesi> {
  const head = headOf(kod);
  const neden = joinedReasons(reasons);
  const sources = [src('hesap', kod, `${head.ad}: ${formatInteger(satirlar.length)} fatura`)];
  // Rows carry signed amounts, so a return lowers the total. A row whose amount is null makes the
  // figure partial instead of passing for zero.
  const sumOf = (key: 'matrahMinor' | 'kdvMinor' | 'tevkifatMinor', what: string) =>
    totalOf(
      satirlar.map((row) => row[key]),
      sources,
      what,
    );
  const matrah = sumOf('matrahMinor', 'matrah');
  // Each sum goes through all rows, so the caller gets a chance to pause between them.
  yield;
  const kdv = sumOf('kdvMinor', 'KDV');
  yield;
  // A single reason is enough for 'dogrulanmali', even when all totals are complete. Without
  // withWithholding the withheld VAT is null, which says that it doesn't apply, not that it is
  // zero.
  return {
    ...head,
    neden,
    kaynakOzeti,
    satirlar,
    kalemler: [],
    nasilTamamlanir: null,
    durum: neden ? 'dogrulanmali' : 'hazir',
    kayitSayisi: toFigureDto(figure(satirlar.length, sources, { unit: 'adet' })),
    matrah,
    kdv,
    tevkifat: withWithholding ? sumOf('tevkifatMinor', 'tevkifat') : null,
  };
}

export const missingMoney = (note: string): FigureDto => toFigureDto(missing(note, [], [], 'para'));

/**
 * The reason also becomes the note of the count, the base and the VAT, so none of them shows up as
 * a plain zero.
 */
export const missingList = (
  kod: IadeListeKodu,
  neden: string,
  nasilTamamlanir: string,
  kaynakOzeti: string,
): IadeListesi => ({
  ...headOf(kod),
  durum: 'eksik',
  neden,
  nasilTamamlanir,
  kaynakOzeti,
  satirlar: [],
  kalemler: [],
  tevkifat: null,
  kayitSayisi: toFigureDto(missing(neden, [], [], 'adet')),
  matrah: missingMoney(neden),
  kdv: missingMoney(neden),
});

/**
 * Counts faturalar and not hazir, so its numbers need not match the rows of a list. Whatever isn't
 * 'xml' counts as Excel: 7 of 10 from XML leave 3.
 */
export function sourceSummary({ faturalar }: YonOzeti): string {
  const xml = faturalar.filter(({ kaynak }) => kaynak === 'xml').length;
  return `Dönemin kayıtlı faturaları: XML ${formatInteger(xml)} · Excel listesi ${formatInteger(faturalar.length - xml)}`;
}

/** What a list of invoices leaves out, and what it holds that has to be looked at. */
export function shortcomings({ kursuz, matrahsiz }: YonOzeti, rows: readonly IadeListeSatiri[]): Reason[] {
  // Looks only at the rows passed in, so callers give the rows of the finished list, not those of
  // all invoices.
  const doubtful = rows.filter(({ dogrulanmali }) => dogrulanmali).length;
  return [
    kursuz &&
      `${formatInteger(kursuz)} dövizli fatura için TL kuru olmadığından listeye alınamadı (tahmini kur kullanılmaz).`,
    matrahsiz &&
      `${formatInteger(matrahsiz)} faturada matrah tutarı olmadığından listeye alınamadı; Excel listesinde matrah sütununu eşleyin ya da XML faturasını yükleyin.`,
    doubtful &&
      `${formatInteger(doubtful)} faturada belge toplamı satırlarla tutmuyor ya da KDV tutarı yok; Mutabakat ekranında kontrol edin.`,
  ];
}

export function tutarFarkiNotu(differences: readonly TutarFarki[]): string | null {
  // The first difference serves as the example in the text, while the count covers them all.
  const [first] = differences;
  if (!first) return null;
  return `${formatInteger(differences.length)} eşleşen faturada XML ve Excel matrah tutarı farklı (ör. ${first.belgeNo}: XML ${formatMoneyMinor(first.xmlMatrahMinor)}, Excel ${formatMoneyMinor(first.excelMatrahMinor)}); paket XML tutarını esas aldı.`;
}
