/*
 * Turns the printed lines of a declaration into a reading: its kind, period, taxpayer and totals
 * in minor units, with warnings for the user. The kind is recognised first, because it decides
 * which totals are expected and where each is looked for. A total that cannot be read is left out
 * of `totals` and named in `eksik`, which also bears on the confidence. `withTaxBefore` is a later
 * step that takes a finished reading together with its printed lines. XML input gives an empty
 * reading with a message.
 */
import { beyannameTuruTani } from '../../belge/taninma/beyanname/declaration-kind.ts';
import {
  amountsOf,
  etiketliTutar,
  isOrdinaryTax,
  type TextLine,
  textLines,
} from '../../belge/taninma/beyanname/text-lines.ts';
import { formOf, sectionOf } from '../../belge/vergi/form-sections.ts';
import { readPaper, type TitledDeclaration } from '../../belge/vergi/paper.ts';
import type { DeclarationReading } from '../../contracts/beyanname/beyanname.ts';
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { toMinor } from '../../money/minor.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { DECLARATION_TOTAL_FIELDS, SIGNED_TOTAL } from '../records/totals.ts';
import { beyannameDonemiCikar, type FiscalLabels } from './declared-period.ts';
import {
  ACCRUED,
  COMMERCIAL_LOSS,
  EARLIER_PERIODS,
  OFFSET,
  TOTAL_PLACES,
  type TotalPlace,
  VAT_BASE,
} from './total-labels.ts';

/**
 * Looks for one amount in one place, with undefined for not found. Where the named section is not
 * in the form, the whole form is searched instead.
 */
function amountAt(form: readonly TextLine[], { labels, section, column }: TotalPlace): Decimal | undefined {
  const lines = (section && sectionOf(form, section)) ?? form;
  if (!column) return etiketliTutar(lines, labels)?.value;
  // The text is cut at its first digit, minus sign or opening bracket and must then equal a label:
  // "Toplam 900,00 90,00" becomes "Toplam".
  const rows = lines.filter(({ text }) => labels.includes(text.replace(/ ?[-(\d].*$/, '')));
  // A row with another number of amounts is passed over, since its columns could not be told
  // apart. With `of` 2 and `at` 0 the row above gives 900,00.
  return rows.map(amountsOf).find((amounts) => amounts.length === column.of)?.[column.at];
}

function amountOf(
  form: readonly TextLine[],
  places: readonly TotalPlace[],
  key: string,
): Decimal | undefined {
  // Places are tried in order and the first amount wins, even 0,00, because `??` moves on only
  // when nothing was found.
  const amount = places.reduce<Decimal | undefined>(
    (found, place) => found ?? amountAt(form, place),
    undefined,
  );
  if (key !== SIGNED_TOTAL || amount?.gt(0)) return amount;
  // The form has a line for the profit and one for the loss, and prints 0,00 on the other.
  const loss = etiketliTutar(form, COMMERCIAL_LOSS)?.value;
  // `abs` comes first so that a loss printed with a minus sign does not turn into a profit.
  // Without a loss the profit line stands, be it zero or not found.
  return loss && !loss.isZero() ? loss.abs().negated() : amount;
}

/**
 * The tax office's new print leaves out a section of zeros, heading included. That nothing was sold, or nothing deducted, is
 * proven by the rest: what is calculated less what is deducted is payable, else carried over and refunded.
 */
function leftOutOfVat(
  form: readonly TextLine[],
  totals: Readonly<Record<string, number>>,
): Readonly<Record<string, number>> {
  const { hesaplananMinor, indirilecekMinor } = totals;
  // A result line that was not read becomes NaN, which equals nothing, so all three must be
  // present before a zero is filled in.
  const { devredenMinor = Number.NaN, iadeMinor = Number.NaN, odenecekMinor = Number.NaN } = totals;
  const result = odenecekMinor - devredenMinor - iadeMinor;
  // When the calculated VAT is missing too, the comparison with undefined fails and nothing is
  // added.
  if (indirilecekMinor === undefined) return result === hesaplananMinor ? { indirilecekMinor: 0 } : {};
  // A base section that is printed but gave no amount is unread, not zero, so its heading alone
  // rules this case out.
  const isWithoutSales =
    hesaplananMinor === undefined && !('matrahMinor' in totals) && !sectionOf(form, VAT_BASE);
  return isWithoutSales && -result === indirilecekMinor ? { matrahMinor: 0, hesaplananMinor: 0 } : {};
}

/**
 * Totals come with the labels of the fields found and missing. Fields that have no place for this
 * kind are in neither list.
 */
function totalsOf(lines: readonly TextLine[], kind: TitledDeclaration | null) {
  if (!kind) return { totals: {}, bulunan: [], eksik: [] };
  const form = formOf(lines).filter((line) => isOrdinaryTax(line) && !EARLIER_PERIODS.test(line.text));
  const fields = DECLARATION_TOTAL_FIELDS[kind].filter(({ key }) => TOTAL_PLACES[kind][key]);
  const read = fields.flatMap(({ key }) => {
    const amount = amountOf(form, TOTAL_PLACES[kind][key] ?? [], key);
    // NaN fails the safe integer test below, so a missing amount and one too large for an exact
    // number are dropped alike.
    const minor = amount ? Number(toMinor(amount)) : Number.NaN;
    return Number.isSafeInteger(minor) ? [[key, minor] as const] : [];
  });
  const printed: Record<string, number> = Object.fromEntries(read);
  // Printed amounts are spread last and so win over inferred zeros. An inferred zero still counts
  // as found.
  const totals = { ...(kind === 'kdv1' && leftOutOfVat(form, printed)), ...printed };
  const labelsOf = (isFound: boolean) =>
    fields.filter(({ key }) => key in totals === isFound).map(({ label }) => label);
  return { totals, bulunan: labelsOf(true), eksik: labelsOf(false) };
}

/**
 * A withholding return that corrects another prints as payable only what is left after that one's tax, which `beforeMinor`
 * names: the month asks for both. Where nobody knows what was offset, the user is told.
 */
export function withTaxBefore(
  printed: readonly string[],
  reading: DeclarationReading,
  beforeMinor: readonly number[],
): DeclarationReading {
  const form = formOf(textLines(printed));
  // An amount that is not found counts as zero here, and the reading is then returned unchanged.
  const minorAt = (place: TotalPlace) => Number(toMinor(amountAt(form, place) ?? ZERO));
  const accrued = minorAt(ACCRUED);
  const offset = minorAt(OFFSET);
  if (reading.kind !== 'muhtasar' || !offset || !accrued) return reading;
  // An offset cannot use up more than the accrued tax. With 90,00 accrued and an earlier tax of
  // 120,00, an offset of 90,00 is still recognised; one of 20,00 is not.
  const isOfBefore = beforeMinor.some((minor) => minor === offset || (offset === accrued && minor > offset));
  const [whole, taken] = [accrued, offset].map((minor) => formatMoneyMinor(minor, 'TRY'));
  const note = isOfBefore
    ? `Düzeltme beyannamesi, önceki beyannamenin vergisini (${taken}) mahsup ediyor. Ödenecek vergiye yalnız fark değil, dönemin tüm vergisi yazıldı.`
    : `Beyannamede ${taken} mahsup edilmiş. Bu tutar aynı dönemin önceki beyannamesinin vergisiyse ödenecek vergiye dönemin tüm vergisini (${whole}) yazın.`;
  // With 90,00 accrued and a recognised offset of 20,00, payable becomes 90,00 instead of the
  // printed 70,00. The given reading is copied, not changed.
  const totals = isOfBefore ? { ...reading.totals, odenecekMinor: accrued } : reading.totals;
  return { ...reading, totals, uyarilar: [...reading.uyarilar, note] };
}

/** What the printed lines of a declaration's PDF say, for a user to check. */
export function beyannameAyristir(printed: readonly string[], labels?: FiscalLabels): DeclarationReading {
  const lines = textLines(printed);
  const { title, taxNo, filedAt } = readPaper(lines);
  const kind = beyannameTuruTani(lines);
  // When `labels` is undefined, the calendar labels apply by default.
  const donem = beyannameDonemiCikar(lines, labels);
  const { totals, bulunan, eksik } = totalsOf(lines, kind);
  // Two totals found and two missing are not enough, even with a period.
  const isSure = donem !== null && bulunan.length > eksik.length;
  return {
    kind,
    donem,
    filedAt,
    totals,
    bulunan,
    eksik,
    unvan: title ?? '',
    vkn: taxNo ?? '',
    guven: bulunan.length ? (isSure ? 'yuksek' : 'orta') : 'dusuk',
    uyarilar: [
      ...(kind ? [] : ['Beyannamenin türü başlığından anlaşılamadı; türü siz seçin.']),
      ...(donem ? [] : ['Beyannamenin dönemi okunamadı; dönemi siz yazın.']),
      ...(eksik.length ? [`Şu tutarlar PDF’te bulunamadı: ${eksik.join(', ')}.`] : []),
    ],
  };
}

/** The tax authority's XML differs by form and version, so no amount is taken from it. */
export const beyannameXmlAyristir = (xml: string): { message: string } => ({
  message: /<(\w+:)?beyanname\b/i.test(xml)
    ? 'Beyanname XML’inden tutar okunmaz. Türü, dönemi ve tutarları elle girin ya da beyannamenin PDF çıktısını seçin.'
    : 'Seçilen XML dosyası bir beyannameye benzemiyor. Tutarları elle girin ya da beyannamenin PDF çıktısını seçin.',
});

/**
 * Has the same shape as a PDF reading in which nothing was found, so callers can treat both alike
 * while the user fills in the fields.
 */
export const xmlReading = (xml: string): DeclarationReading => ({
  kind: null,
  donem: null,
  filedAt: null,
  unvan: '',
  vkn: '',
  totals: {},
  bulunan: [],
  eksik: [],
  guven: 'dusuk',
  uyarilar: [beyannameXmlAyristir(xml).message],
});
