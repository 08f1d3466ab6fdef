import { cellText, type Row } from '../../sheets/sheet.ts';
import { foldChars } from '../../text/folding.ts';

const TITLE_ROWS = 15;
/** "Tutarlar bin TL'dir", "(000 TL)"; "sermayesi 500 bin TL" is an amount. */
const UNIT = /(?<!\d *)\b(bin|milyon) *(?:tl|try|turk liras)|\( *000 *(?:tl|try)/;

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

/** A sentence for the user where they are. */
export function amountUnitWarning(rows: readonly Row[]): string | null {
  const unit = statedUnit(rows);
  if (!unit) return null;
  const scale = unit === 'milyon' ? 'Milyon TL' : 'Bin TL';
  return `Dosyada tutarların ${unit} TL olduğu yazıyor. Sonraki adımda tutarların birimi olarak “${scale}” seçin.`;
}
