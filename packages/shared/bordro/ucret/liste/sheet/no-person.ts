// What stands among or below the people of a list and is nobody: a department's name above its own, who has signed.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';

const SIGNED =
  /^(duzenleyen\w*|hazirlayan\w*|onaylayan\w*|tasdik eden|kontrol eden|teslim (alan|eden)|imza|kase|kase imza|isveren( vekili)?|yetkili( imza)?|genel mudur|muhasebe( muduru| sorumlusu)?)$/;
const DEPARTMENT =
  /\b(bolum\w*|departman\w*|birim\w*|servis\w*|sube\w*|personel\w*|calisanlar\w*|fabrika\w*|magaza\w*|depo\w*|merkez\w*|santiye\w*)$/;

export const holdsNumber = (row: Row): boolean =>
  row.some((cell) => cellText(cell) && readNumber(cell).value !== null);

/** The rows without any, which nobody's wage may be missing from. `nameOf` is who stands in a row. */
export function rowsOfNobody(rows: readonly Row[], nameOf: (row: Row) => string): ReadonlySet<Row> {
  const people = rows.filter((row) => holdsNumber(row) && nameOf(row) && !row.some(namesTotal));
  const haveSurnames = people.length > 0 && people.every((row) => nameOf(row).includes(' '));
  const last = rows.findLastIndex(holdsNumber);
  const signed = rows.findIndex(
    (row, at) => at > last && row.some((cell) => SIGNED.test(normalizeImportText(cell))),
  );
  const isTitle = (row: Row) => {
    const [only = '', another] = row.map(cellText).filter(Boolean);
    const isWord = haveSurnames && !only.includes(' ');
    return another === undefined && (isWord || DEPARTMENT.test(normalizeImportText(only)));
  };
  return new Set(
    rows.filter(
      (row, at) => !holdsNumber(row) && (!nameOf(row) || isTitle(row) || (signed >= 0 && at >= signed)),
    ),
  );
}
