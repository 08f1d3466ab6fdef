// What a client sells again and again tells which of his purchases are goods.
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { type BookEntryKind, SALES_KINDS } from './entries.ts';
import { FILLER } from './ordinary-words.ts';

/** Sold less often it may have been his own. */
const SOLD_OFTEN = 3;
const NAMES_NO_GOODS = /^(?:gelir|satis|hasilat|ciro|diger|nakit|kart|pos|hizmet|ucret|is|\d+)/;

/** Whether a cost is named after what was sold: "Sigara dağıtıcısı" beside sales of "Sigara". */
export function goodsSoldReader(
  entries: readonly { kind: BookEntryKind; description: string }[],
): (folded: string) => boolean {
  const names = Map.groupBy(
    entries.filter(({ kind }) => SALES_KINDS.includes(kind)),
    ({ description }) => normalizeImportText(description),
  );
  const sold = [...names].flatMap(([name, sales]) => {
    const words = name.split(' ').filter((word) => !FILLER.test(word) && !NAMES_NO_GOODS.test(word));
    return sales.length >= SOLD_OFTEN && words.length ? [words] : [];
  });
  return (folded) => {
    const told = folded.split(' ');
    return sold.some((words) => words.every((word) => told.includes(word)));
  };
}
