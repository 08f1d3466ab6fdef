// What the lines above and below a table say of all its movements.
import { minorToDecimal } from '../../../money/minor.ts';
import { formatNumber } from '../../../text/display.ts';
import { foldText } from '../../../text/folding.ts';
import { type ParsedMovement, readMinor } from './parsed.ts';

export interface StatedSums {
  opening: number | null;
  closing: number | null;
  /** Of receipts and of payments, as a bank calls them; books have them the other way round. */
  into: number | null;
  out: number | null;
}

const sumOf = (sides: string) =>
  new RegExp(`\\btoplam(i)? (${sides})(lar|ler)?( tutari?)?$|\\b(${sides})(lar|ler)? toplami$`);
/** Folded. */
const LABELS: Readonly<Record<keyof StatedSums, RegExp>> = {
  opening: /\b(acilis|donem basi|devreden|onceki|ilk) bakiye(si)?$/,
  closing: /\b(kapanis|donem sonu) bakiye(si)?$/,
  into: sumOf('giris|giren|alacak|gelen|yatan'),
  out: sumOf('cikis|cikan|borc|giden|cekilen'),
};

/** Several may stand in one cell: "Toplam Giriş: 900,00 Toplam Çıkış: 400,00". */
const PART = /(?<=\d(?: ?(?:TL|TRY))?) +(?=\p{L}{3})/u;

export function statedSums(lines: readonly (readonly string[])[]): StatedSums {
  const named = lines.flatMap((cells) => {
    const parts = cells.flatMap((cell) => cell.split(PART)).filter(Boolean);
    return parts.flatMap((part, at) => {
      const [label = '', ...rest] = part.split(':');
      const minor = readMinor(rest.join(':').trim() || (parts[at + 1] ?? ''));
      return minor === null ? [] : [{ label: foldText(label), minor }];
    });
  });
  const stated = (key: keyof StatedSums) => {
    const [only, another] = new Set(
      named.flatMap(({ label, minor }) => (LABELS[key].test(label) ? [minor] : [])),
    );
    return another === undefined ? (only ?? null) : null;
  };
  return {
    opening: stated('opening'),
    closing: stated('closing'),
    into: stated('into'),
    out: stated('out'),
  };
}

/** Whether signed amounts are what was stated of them; null where nothing was. Books name the sides the other way round. */
export function agreesWith(
  { opening, closing, into, out }: StatedSums,
  amounts: readonly (number | null)[],
  mayBeBooks = false,
): boolean | null {
  const sums = [0, 0];
  for (const amount of amounts)
    sums[(amount ?? 0) > 0 ? 0 : 1] = (sums[(amount ?? 0) > 0 ? 0 : 1] ?? 0) + Math.abs(amount ?? 0);
  const [received = 0, paid = 0] = sums;
  if (opening !== null && closing !== null && opening + received - paid !== closing) return false;
  if (into === null || out === null) return opening !== null && closing !== null ? true : null;
  const [a, b] = [Math.abs(into), Math.abs(out)];
  return (a === received && b === paid) || (mayBeBooks && a === paid && b === received);
}

/** Movements are missing, or rows among them that are none. */
export function sumDoubts(stated: StatedSums, lines: readonly ParsedMovement[]): string[] {
  const amounts = lines.map(({ amountMinor }) => amountMinor);
  if (agreesWith(stated, amounts, true) !== false) return [];
  const shown = (minor: number | null) => formatNumber(minorToDecimal(minor ?? 0), 2);
  const sum = amounts.reduce((all, amount) => all + amount, 0);
  const { opening, closing, into, out } = stated;
  return [
    opening !== null && closing !== null && closing - opening !== sum
      ? `Ekstredeki açılış ve kapanış bakiyelerinin farkı ${shown(closing - opening)}, okunan hareketlerin toplamı ${shown(sum)}. Dosyayı bankanın ekstresiyle karşılaştırın.`
      : `Ekstrede toplam giriş ${shown(into)}, toplam çıkış ${shown(out)} yazıyor; okunan hareketler bunlara uymuyor. Dosyayı bankanın ekstresiyle karşılaştırın.`,
  ];
}

/** More would take too long, and many ways would fit. */
const MOST_TO_TRY = 16;

/** The one way to share amounts without signs between both sides that gives what was stated; none where several do. */
export function sharedByStated(
  stated: StatedSums,
  amounts: readonly (number | null)[],
): (number | null)[] | null {
  const moved = amounts.flatMap((amount, row) => (amount ? [row] : []));
  if (moved.length > MOST_TO_TRY || agreesWith(stated, amounts) === null) return null;
  let found: (number | null)[] | null = null;
  for (let ways = 0; ways < 2 ** moved.length; ways++) {
    const signed = [...amounts];
    for (const [at, row] of moved.entries()) if ((ways >> at) & 1) signed[row] = -(amounts[row] ?? 0);
    if (!agreesWith(stated, signed)) continue;
    if (found) return null;
    found = signed;
  }
  return found;
}
