// A craftsman writes down labour, material and their sum, and rounds a sum down for his customer: that is what was agreed.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { formatInteger, formatMoney } from '../../../../text/display.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { CLIENT, PAYER } from '../kinds/words.ts';
import { numberIn } from './cells.ts';
import { datedTable } from './equations.ts';

const CUSTOMER = /^(?:musteri|veli|hasta)\b/;
const WHOLE = /^(?:(?:genel )?toplam(?: (?:tutar|ucret|bedel)i?)?|alinan)$/;
/** Neither taxes nor what is owed or given back. */
const NO_PART =
  /\b(?:kdv|vergi\w*|stopaj|tevkifat|kalan|borc\w*|bakiye|avans|kapora|indirim|iskonto|iade|oden\w*|tahsil\w*)\b|%/;

interface Agreed {
  at: number;
  whole: Decimal;
  sum: Decimal;
  /** The largest part: it bears the difference. */
  part: number;
}

interface AgreedTotals {
  headerRow: number;
  /** The column of the sums. */
  whole: number;
  agreed: readonly Agreed[];
}

/** The rows whose sum is less than its parts, by less than each of them, where most others prove what it adds up. */
function agreedIn(sheet: SheetData): AgreedTotals | null {
  const { headerRow, texts, below } = datedTable(sheet);
  const whole = texts.findLastIndex((text) => WHOLE.test(text));
  const isOfCustomers = texts.some((text) => [CUSTOMER, PAYER, CLIENT].some((one) => one.test(text)));
  if (headerRow < 0 || whole < 0 || !isOfCustomers) return null;
  const parts = [...texts.keys()].filter(
    (column) => column < whole && texts[column] && holdsAmounts(below, column),
  );
  if (parts.length < 2 || parts.some((part) => NO_PART.test(texts[part] ?? ''))) return null;
  const read = (row: Row) => {
    const amounts = parts.map((part) => numberIn(row, part));
    const sum = amounts.reduce<Decimal>((all, one) => all.plus(one), ZERO);
    return { row, amounts, sum, total: numberIn(row, whole) };
  };
  const rows = below.map(read).filter(({ total }) => total.gt(0));
  const others = rows.filter(({ sum, total }) => !sum.eq(total));
  const proofs = rows.filter(
    ({ amounts, sum, total }) => sum.eq(total) && amounts.filter((one) => one.gt(0)).length > 1,
  );
  const isRounded = ({ amounts, sum, total }: ReturnType<typeof read>) =>
    sum.gt(total) && amounts.every((one) => one.isZero() || one.gt(sum.minus(total)));
  if (proofs.length < 2 || others.length >= proofs.length || !others.every(isRounded)) return null;
  const agreed = others.map(({ row, amounts, sum, total }) => {
    const largest = amounts.reduce((best, one, at) => (one.gt(amounts[best] ?? ZERO) ? at : best), 0);
    return { at: sheet.rows.indexOf(row), whole: total, sum, part: parts[largest] ?? 0 };
  });
  return { headerRow, whole, agreed };
}

/** Takes off what was rounded down, so that each row's parts come to what was agreed; "Alınan" is that sum. */
export function withAgreedTotals(sheet: SheetData): SheetData {
  const found = agreedIn(sheet);
  const headings = sheet.rows[found?.headerRow ?? -1] ?? [];
  const isTaken = normalizeImportText(headings[found?.whole ?? -1] ?? null) === 'alinan';
  if (!found || (!found.agreed.length && !isTaken)) return sheet;
  const rows = Array.from(sheet.rows);
  if (isTaken) rows[found.headerRow] = headings.with(found.whole, 'Toplam');
  for (const { at, whole, sum, part } of found.agreed) {
    const row = rows[at] ?? [];
    rows[at] = row.with(part, numberIn(row, part).minus(sum.minus(whole)).toNumber());
  }
  return { ...sheet, rows };
}

const MOST_NAMED = 5;

/** What is said of them. */
export function agreedTold(rows: readonly Row[]): string[] {
  const { agreed = [] } = agreedIn({ name: '', rows }) ?? {};
  const named = agreed
    .slice(0, MOST_NAMED)
    .map(
      ({ at, whole, sum }) =>
        `${formatInteger(at + 1)}. satırda ${formatMoney(sum)} yerine ${formatMoney(whole)}`,
    );
  return agreed.length
    ? [
        `Parçalarından az yazılan toplam, müşteriyle anlaşılan tutar sayıldı: ${named.join('; ')}${agreed.length > MOST_NAMED ? '; …' : ''}.`,
      ]
    : [];
}
