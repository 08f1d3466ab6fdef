// What is said of the file: which of its lists was read, for which month, and what else of it may concern the payroll.

import { currencyOfTitle } from '../../../../kur/title-currency.ts';
import { sumMinor } from '../../../../money/minor.ts';
import { hasAmounts, hiddenRowsDoubt, unreadSheetsWarning } from '../../../../sheets/best-sheet.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { ownersOf } from '../../../../sheets/list-owners.ts';
import { MAY_BE_NAME } from '../../../../sheets/money-cell.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { statedUnit } from '../../../../sheets/stated-unit.ts';
import { FOLDED_MONTH_NAMES, formatMonth } from '../../../../text/dates.ts';
import { foldText } from '../../../../text/folding.ts';
import { MOST_OVERTIME, namesExtra } from '../columns/extras.ts';
import { namesForeignMoney, plainHeader } from '../columns/headings.ts';
import { HEADER_SEARCH_ROWS, layoutOf } from '../columns/layout.ts';
import { amountsBelow } from '../columns/table.ts';
import { isGrossHeading } from '../earnings/gross-headings.ts';
import { partOf } from '../earnings/part-of-month.ts';
import { titlesOf } from '../reading/employer.ts';
import { isOfOtherMonth, otherMonthInTitle } from '../sheet/month-names.ts';
import { toldElsewhere } from '../sheet/other-sheets.ts';
import { isWorkplaceName, nameColumns } from '../sheet/workplaces.ts';
import { few, type Note, type Told, titleOf } from './told.ts';

/**
 * Gives false, which stands for no note, unless the sheet's name speaks of another month than the
 * one chosen.
 */
export const otherSheet: Note = ({ found: { sheet }, month: { period } }) =>
  isOfOtherMonth(sheet.name, period) &&
  `"${sheet.name}" sayfası okundu; ${formatMonth(period)} listesi değilse doğrusunu seçin.`;

/** "ŞUBAT İKRAMİYE LİSTESİ", but not "Ücret ve İkramiye Bordrosu" */
const OF_BONUSES =
  /^(?!.*\b(ucret|maas|dahil|yilda)).*\bikramiye(ler|si|leri)?( (odeme|liste|bordro|tablo|tahakkuk|icmal)\w*)*$/;
/** "Brüt + ikramiye" or "Yol, yemek ve ikramiye" tells what the wages hold. */
const NAMES_PARTS = /[,+]\s*(\p{L}+ ve )?[iİ]kram[iİ]ye(ler)?$/iu;

export const bonusesAlone: Note = ({ found, earnings }) => {
  // The first pattern needs the normalised text. The second looks for a comma or a plus and allows
  // for both forms of the Turkish i, so it gets the title as it was written.
  const title = titlesOf(found.sheet).find(
    (text) => OF_BONUSES.test(normalizeImportText(text)) && !NAMES_PARTS.test(text),
  );
  // Where extras were read beside the wage, the title can't mean that all amounts are bonuses, and
  // nothing is said.
  if (title && !earnings.extras.length)
    return `“${title}” yazıyor, ama tutarlar ayın ücreti sayıldı. İkramiyeyse ayın bordrosunda ek ödemelere yazın; ayrı hesaplanırsa asgari ücret istisnası iki kez uygulanır.`;
};

/**
 * "yillik" doesn't count before leave, as in "yillik izin". Spans run from 2 to 12 months, so "1
 * aylik" isn't taken for another measure.
 */
const OTHER_MEASURE =
  /\b(yillik(?! izi?n)|(uc|alti|dokuz|[2-9]|1[0-2]) aylik|ceyrek|taslak|oneri\w*|teklif\w*|butce\w*)\b/;
/**
 * Two month names in a row, with or without a year behind the first: "ocak haziran" or "ocak 2026
 * mart". The names are folded, so it must be tested on normalised text.
 */
const MONTHS = new RegExp(
  `\\b(${FOLDED_MONTH_NAMES.join('|')})( 20\\d\\d)? (${FOLDED_MONTH_NAMES.join('|')})\\b`,
);
/** "Yıllık brüt ücretler", "Ocak - Haziran 2026", "Ücretler EUR'dur": amounts that may be none of one month in lira. */
function namesOtherMeasure(title: string): boolean {
  // A foreign currency counts only beside a word for an amount or pay. What may be a name is taken
  // out before currencies are looked for in words, while the signs are looked for in the title as
  // written.
  const words = normalizeImportText(title);
  // "Euro Cam" is a company.
  const isForeign =
    /\b(tutar|ucret|maas|brut)/.test(words) &&
    (namesForeignMoney(words.replace(MAY_BE_NAME, '')) || /[€$£]/.test(title));
  // statedUnit takes rows of cells, so the title is handed over as a table of one cell.
  return OTHER_MEASURE.test(words) || MONTHS.test(words) || isForeign || statedUnit([[title]]) !== null;
}

export const otherMeasure: Note = ({ found: { sheet, layout }, month, base }) => {
  // A table carried over from a month's end isn't questioned about its measure.
  if (base?.isMonthEnd) return null;
  const above = sheet.rows.slice(0, layout.headerRow);
  // The first hit wins: a title, then a heading that states a unit, then a row above the headings
  // that names a currency. That row is joined without its empty cells, since label and currency
  // may stand in different ones.
  const measure =
    titlesOf(sheet).find(namesOtherMeasure) ??
    sheet.rows[layout.headerRow]?.map(cellText).find((heading) => statedUnit([[heading]])) ??
    // "Para Birimi | EUR"
    above
      .find((row) => currencyOfTitle([row]))
      ?.map(cellText)
      .filter(Boolean)
      .join(' ');
  if (measure)
    return `“${measure}” yazıyor; tutarlar ${formatMonth(month.period)} ayının lira ücreti sayıldı. Değilse düzeltin.`;
};

/** Our own table of a month is made for the next one. */
export const otherMonth: Note = ({ found, month: { period }, base }) => {
  const above = found.sheet.rows.slice(0, found.layout.headerRow).flat();
  // A title of another month is expected in a table carried over from a month's end, so it isn't
  // looked for there.
  const title = base?.isMonthEnd ? undefined : otherMonthInTitle(above, period);
  if (title)
    return `Listenin başlığı “${title}”, ama ${formatMonth(period)} için okundu: kümülatif matrah ve günler listenin ayınındır. Dönemi değiştirip dosyayı yeniden okuyun ya da doğru ayın listesini yükleyin.`;
  // Reached only if no title spoke of another month: the list has several, and the chosen one
  // isn't among those read.
  if (found.month !== period)
    return `Listede ${formatMonth(period)} yok; ${formatMonth(found.month)} ayınınkiler okundu. Ücretleri, günleri ve matrahı denetleyin.`;
};

/**
 * Must be the whole heading: "firma adi" or "sirket unvani" tells the owner, "firma telefonu"
 * doesn't.
 */
const EMPLOYER = /^(?:sirket|firma|isveren|mukellef)(?: (?:adi|unvani?|ismi))?$/;

export const severalEmployers: Note = ({ found, people, month }) => {
  const owners = ownersOf(found.raw, found.layout.headerRow, EMPLOYER);
  // All three must hold. Owners that are all workplaces belong to one company, but a single one
  // that isn't is enough to ask. With no people read, every() is true and nothing is said.
  if (
    owners.length > 0 &&
    !owners.every(isWorkplaceName) &&
    // Whom the company has paid before are its own, in whichever project.
    !people.rows.every(({ name }) => month.paidBefore(name))
  )
    return `Listede birden çok şirketin personeli olabilir: ${few(owners)}. Bu şirkette çalışmayanları silin.`;
};

export const hiddenRows: Note = ({ found }) => hiddenRowsDoubt(found.lists, found.layout.sheetIndex);

export const otherLists: Note = ({ found, headings, columns }) => {
  const { sheet, lists, layout } = found;
  // The sum of each bonus or overtime column of the list. By it paysExtras recognises a sheet that
  // only repeats such a column: if both add up to 12.000, the money is in the list already. Sums
  // are bigint, which a Set compares by value.
  const paid = new Set(
    headings.flatMap((heading, column) =>
      namesExtra(heading) ? sumMinor(amountsBelow(sheet.rows, layout.headerRow, column)) : [],
    ),
  );
  // Tells for each unread sheet whether it may hold people to be paid. One laid out as a wage list
  // is judged by its gross column, any other by paysExtras.
  return unreadSheetsWarning(lists, layout.sheetIndex, 'personel', (rows, name) => {
    const other = layoutOf(rows);
    if (!other) return paysExtras(rows, name, paid);
    // If the list that was read has names and this one has none, it is taken for sums of the same
    // wages, not for further people.
    const isSummary = nameColumns(columns).length > 0 && !nameColumns(other.columns).length;
    return !isSummary && hasAmounts(rows, other.headerRow, other.headings.findIndex(isGrossHeading));
  });
};

/**
 * Whole headings only. Without one of them a sheet isn't taken to pay anybody.
 */
const NAMES_PERSON = /^(ad|ad soyad|soyad ad|personel|calisan)$/;
/**
 * "Prim" is both a bonus and an insurance premium, and these words in a sheet's name point to the
 * latter. "Saglik" doesn't count before words for staff, as in "saglik personel", which tells who
 * is paid and not for what.
 */
const OF_INSURANCE =
  /\b(?:sgk|ssk|bag ?kur|sigorta|issizlik|saglik(?! (?:personel|calisan|ekib))|hayat|bes|emekli|police|tss|oss)/;
/** Not the days for which premiums are due. */
const OF_EXTRAS = /^(?!.*\b(?:gun|tesvik)).*\b(?:prim|ikramiye|mesai|bonus)/;
/**
 * Headings that say nothing of what is paid. They count only if the sheet's name says it.
 */
const PLAIN_PAY = /^(?:toplam )?(?:saat|tutar|ucret|odeme|odenen)i?$/;

/**
 * A sheet of its own may tell who is paid a bonus or overtime; its name may say for what. `paid` are the sums that the list
 * itself pays so.
 */
const paysExtras = (rows: readonly Row[], name: string, paid: ReadonlySet<bigint>): boolean =>
  rows.slice(0, HEADER_SEARCH_ROWS).some((row, at) => {
    // Each of the first rows is tried as the heading row, for such a sheet has no layout that
    // could tell which one it is.
    const headings = row.map(plainHeader);
    const extra = headings.findIndex(namesExtra);
    // The sheet's name is asked only if no heading names an extra: in "Mart Primleri" with "Ad
    // Soyad" and "Tutar", the amounts are those below "Tutar".
    const isNamed = extra < 0 && OF_EXTRAS.test(foldText(name));
    // May be -1 if neither is found. The lines below bear that, and the test of column >= 0 at the
    // end turns the row down.
    const column = isNamed ? headings.findIndex((heading) => PLAIN_PAY.test(heading)) : extra;
    const heading = headings[column] ?? '';
    // Without the zeros, so that the average is that of people who have something. Hours count as
    // attendance if the average is above half of MOST_OVERTIME: for ten people, a sum above five
    // times that limit.
    const amounts = amountsBelow(rows, at, column).filter(Boolean);
    // Whoever has more hours was there so long.
    const areAttended =
      /saati?$/.test(heading) && Number(sumMinor(amounts)) * 2 > amounts.length * MOST_OVERTIME;
    // An insurance word in the sheet's name isn't enough: the amounts must be found through that
    // name or stand below a "prim" heading. Overtime on such a sheet is still reported.
    const isPremium = OF_INSURANCE.test(foldText(name)) && (isNamed || /\bprim/.test(heading));
    return (
      column >= 0 &&
      headings.some((one) => NAMES_PERSON.test(one)) &&
      hasAmounts(rows, at, column) &&
      !areAttended &&
      !isPremium &&
      !paid.has(sumMinor(amounts))
    );
  });

export const withdrawnRows: Note = ({ found: { withdrawn } }) =>
  withdrawn.length > 0 &&
  `${few(withdrawn)}: listede iptal edilen bildirimleri var; iptal edilen satırlar hesaba katılmadı.`;

export const mergedCells: Note = (told) => {
  // `raw` has the cells as they were before empty ones were filled, so the two tell apart what was
  // written and what was copied down.
  const { sheet, raw, layout } = told.found;
  // A cell was filled if it has text now, had none before and equals the one above. The row right
  // below the headings is skipped, since above it stands a heading and no value.
  const isFilled = (column: number) =>
    sheet.rows.some(
      (row, at) =>
        at > layout.headerRow + 1 &&
        cellText(row[column]) &&
        !cellText(raw[at]?.[column]) &&
        row[column] === sheet.rows[at - 1]?.[column],
    );
  // Only columns whose title is still the raw heading are looked at; the row's index must be the
  // same in both tables.
  const merged = told.titles.flatMap((title, column) =>
    cellText(title) && title === raw[layout.headerRow]?.[column] && isFilled(column)
      ? [titleOf(told, column)]
      : [],
  );
  if (merged.length) return `${few(merged)}: boş hücreler üstlerindekiyle aynı sayıldı.`;
};

/** Who didn't work the whole month by another sheet. */
export const daysElsewhere: Note = ({ found, people, month }: Told) => {
  // Only those counted for a full month, since a shorter one is known already. Names are folded,
  // so that capitals and Turkish letters don't keep the same person apart.
  const names = new Set(
    people.rows.filter(({ days }) => partOf(days) === 1).map(({ name }) => foldText(name)),
  );
  return found.sheets.flatMap((other) => {
    // Sheets laid out as wage lists are passed over; otherLists deals with that kind.
    const told = layoutOf(other.rows) ? [] : toldElsewhere(other, names, month.period);
    return told.length
      ? `“${other.name}” sayfası okunmadı, ama ayı tam çalışmayanları anlatıyor olabilir (${few(told)}); günlerini ve o günlerin brütünü denetleyin.`
      : [];
  });
};
