import { foldChars } from '../text/folding.ts';
import { cellText, type Row } from './sheet.ts';

const TITLE_ROWS = 15;
/** "Tutarlar bin TL'dir", "(000 TL)", "TL (000)", "1.000 TL cinsinden"; "sermayesi 500 bin TL" is an amount. */
const UNIT =
  /(?<!\d *)\b(bin|milyon) *(?:tl|try|lira|turk liras|₺)|\( *000 *(?:tl|try|₺|\))|\b1\.?000 *(?:tl|₺) *(?:cinsinden|olarak|uzerinden)|\bx *1\.?000\b|\bthousands? of (?:tl|try|turkish)/;

/** Whether a table says that its amounts are thousands or millions. */
export function statedUnit(rows: readonly Row[]): 'bin' | 'milyon' | null {
  const title = foldChars(
    rows
      .slice(0, TITLE_ROWS)
      .map((row) => row.map(cellText).join(' '))
      .join('\n'),
  );
  const found = UNIT.exec(title);
  return found && (found[1] === 'milyon' ? 'milyon' : 'bin');
}
