/*
 * Turns a unit of thousands or millions stated in the rows into a hint for the user, or null where
 * none is stated.
 */
import type { Row } from '../../sheets/sheet.ts';
import { statedUnit } from '../../sheets/stated-unit.ts';

/** A sentence for the user where they are. */
export function amountUnitWarning(rows: readonly Row[]): string | null {
  const unit = statedUnit(rows);
  if (!unit) return null;
  const scale = unit === 'milyon' ? 'Milyon TL' : 'Bin TL';
  return `Dosyada tutarların ${unit} TL olduğu yazıyor. Sonraki adımda tutarların birimi olarak “${scale}” seçin.`;
}
