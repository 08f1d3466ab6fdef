// What somebody earns by his work, beside what that cost him: neither needs to say which it is, as long as the other does.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { numberIn } from '../headings/cells.ts';
import { headingsRowOf } from '../headings/column-questions.ts';
import { datedOrMonthlyTable, datedTable } from '../headings/equations.ts';
import { MAYBE_INCOME, MAYBE_SPENT } from '../headings/read-names.ts';
import { sumOf } from '../headings/relations.ts';
import { isSaidOf, placedIn, withColumnsSaid } from '../headings/said-columns.ts';
import { isInsured } from '../headings/side-words.ts';
import { OWN_PRICE, PAYS_FOR_IT } from '../kinds/words.ts';
import { allThatCame, FEE, isChargedByOthers, isOwnCost, LABOUR, PLAIN } from './all-that-came.ts';
import { jobMoneyIn } from './job-money.ts';

/** What a client pays. */
const PRICE = /^(?:(?:toplam|genel|satis) )*(?:tutar|fiyat|bedel)i?$|^toplam$/;
/** Beside "Gider" it is what came in. */
const MONEY = /^para$/;
/** Who mends or sews charges no meals; a school and a hotel do. */
const MEAL = /^(?:yemek|kahvalti|cay)$/;

/** "%20": what a till sold at each VAT rate is no job. */
const SOLD_AT_RATE = /^% ?\d{1,2}\b/;

/** "Kira" beside an amount without a cost tells that the amount was spent itself. */
const namesCost = (row: Row, earned: number, costs: readonly number[]): boolean =>
  !numberIn(row, earned).isZero() &&
  sumOf(row, costs).isZero() &&
  row.some((cell) => isOrdinaryCost(normalizeImportText(cell)));

/** Says of a fee that it was earned and of the costs beside it that they were spent; what was paid of the fee is a part of it. */
export function withFeesBesideCosts(sheet: SheetData, naceCode?: string | null): SheetData {
  const table = datedOrMonthlyTable(sheet);
  const { headerRow, headings, texts, below } = table;
  if (headerRow < 0 || headerRow !== headingsRowOf(sheet.rows)) return sheet;
  if (isSaidOf(sheet) || isInsured(texts) || texts.some((text) => SOLD_AT_RATE.test(text))) return sheet;
  const came = allThatCame(table, naceCode);
  const isOfLabour = texts.some((text) => LABOUR.test(text));
  const isCost = (text: string) => isOwnCost(text) || (isOfLabour && MEAL.test(text));
  const sideOf = (column: number) => came.sideOf(column) ?? (isCost(texts[column] ?? '') ? 'gider' : null);
  const job = jobMoneyIn(table, (column) => sideOf(column) !== null, came);
  if (!job?.costs.length) return sheet;
  const { price, paid, owed, counted, costs } = job;
  const name = texts[price] ?? '';
  const isPlain = costs.every((column) => PLAIN.test(texts[column] ?? ''));
  const isOfClients = paid >= 0 || texts.some((text) => PAYS_FOR_IT.test(text));
  // Without a client "İşçilik;Yakıt" and "Avukat Ücreti;Kira" may be costs alike, and of "Tutar;Gider" only its user knows.
  const ofClients = isPlain ? [FEE, MONEY, PRICE] : [FEE];
  // So many parcels were paid for.
  const ofWork = counted.length ? [FEE] : [];
  const names = isOfClients ? ofClients : isPlain ? [FEE, MONEY, OWN_PRICE] : ofWork;
  const isSpent = () => isChargedByOthers(name) || below.some((row) => namesCost(row, price, costs));
  const isEarned =
    price === came.whole || (names.some((one) => one.test(name)) && (isOfClients || !isSpent()));
  if (!isEarned) return sheet;
  const isAsked = (column: number) =>
    column === price
      ? price === came.whole && came.isAsked
      : costs.includes(column) && sideOf(column) === 'sorulur';
  const named = headings.map((heading, column) => {
    // What came of it is known by no other word beside costs.
    if (column === paid) return 'Tahsil edilen';
    if (!isAsked(column)) return heading;
    return `${cellText(heading)}${column === price ? MAYBE_INCOME : MAYBE_SPENT}`;
  });
  const sides = [
    { column: price, side: 'gelir' as const },
    ...costs.map((column) => ({
      column,
      side: sideOf(column) === 'sayilmaz' ? ('sayilmaz' as const) : ('gider' as const),
    })),
    ...[owed, ...counted].map((column) => ({ column, side: 'sayilmaz' as const })),
  ];
  return withColumnsSaid(
    { ...sheet, rows: sheet.rows.with(headerRow, named) },
    placedIn(
      sheet.rows,
      sides.filter(({ column }) => !isAsked(column)),
    ),
  );
}

/** "Ödediği", "Yatan", "Verdiği", "Aldığım": what came of a fee. */
const CAME =
  /^(?:ode(?:digi|di|ndi)|yat(?:an|irdigi|irilan|irdi)|ver(?:digi|di|ilen)|al(?:digim|dim|indi|inan)|gelen)(?: (?:tutar|ucret|para|miktar)i?)?$/;
const ASKED = /\b(?:ucret|bedel)i?$/;

/** What never is more than a fee beside it, and mostly all of it, was paid of that: it isn't earned once more. */
export function withPaidOfFee(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below } = datedTable(sheet);
  const named = (name: RegExp) => texts.flatMap((text, column) => (name.test(text) ? [column] : []));
  const [paid = -1, anotherPaid] = named(CAME);
  // "Alınan ücret" alone is the fee itself.
  const [fee = -1, anotherFee] = named(ASKED).filter((column) => column !== paid);
  const isAll = below.filter((row) => numberIn(row, paid).eq(numberIn(row, fee)));
  const isOfFee =
    paid >= 0 &&
    fee >= 0 &&
    anotherPaid === undefined &&
    anotherFee === undefined &&
    below.length > 1 &&
    below.every((row) => numberIn(row, paid).lte(numberIn(row, fee))) &&
    isAll.length * 2 > below.length &&
    isAll.some((row) => !numberIn(row, fee).isZero());
  return isOfFee ? { ...sheet, rows: sheet.rows.with(headerRow, headings.with(paid, 'Ödenen')) } : sheet;
}
