/** `i` is the place in the old sequence, `j` in the new one; -1 in the one that lacks the item. */
export interface Islem {
  islem: 'ayni' | 'cikarildi' | 'eklendi';
  i: number;
  j: number;
}

/** Enough for two paragraphs of 1,400 words, and done within a few hundredths of a second. */
const DP_HUCRE_SINIRI = 2_000_000;
const LARGEST_UINT16 = 65_535;

/** The shortest way from one sequence to the other; of a changed stretch the removed items come first. */
export function islemleriBul(eski: readonly string[], yeni: readonly string[]): Islem[] {
  const shorter = Math.min(eski.length, yeni.length);
  let prefix = 0;
  while (prefix < shorter && eski[prefix] === yeni[prefix]) prefix++;
  let suffix = 0;
  while (suffix < shorter - prefix && eski.at(-1 - suffix) === yeni.at(-1 - suffix)) suffix++;

  const same = (count: number, i: number, j: number): Islem[] =>
    Array.from({ length: count }, (_, index) => ({ islem: 'ayni', i: i + index, j: j + index }));
  const middle = middleSteps(
    eski.slice(prefix, eski.length - suffix),
    yeni.slice(prefix, yeni.length - suffix),
  );
  return [
    ...same(prefix, 0, 0),
    ...middle.map(({ islem, i, j }) => ({
      islem,
      i: i < 0 ? i : i + prefix,
      j: j < 0 ? j : j + prefix,
    })),
    ...same(suffix, eski.length - suffix, yeni.length - suffix),
  ];
}

function middleSteps(eski: readonly string[], yeni: readonly string[]): Islem[] {
  const [n, m] = [eski.length, yeni.length];
  const width = m + 1;
  const steps: Islem[] = [];
  let [i, j] = [0, 0];
  const remove = () => steps.push({ islem: 'cikarildi', i: i++, j: -1 });
  const add = () => steps.push({ islem: 'eklendi', i: -1, j: j++ });
  if (n && m && (n + 1) * width <= DP_HUCRE_SINIRI) {
    const common = commonLengths(eski, yeni);
    const lengthFrom = (row: number, column: number) => common[row * width + column] ?? 0;
    while (i < n && j < m)
      if (eski[i] === yeni[j]) steps.push({ islem: 'ayni', i: i++, j: j++ });
      else if (lengthFrom(i + 1, j) >= lengthFrom(i, j + 1)) remove();
      else add();
  }
  while (i < n) remove();
  while (j < m) add();
  return steps;
}

/** How many items the rests of both sequences have in common, for each pair of places; row by row. */
function commonLengths(eski: readonly string[], yeni: readonly string[]): Uint16Array | Uint32Array {
  const [n, m] = [eski.length, yeni.length];
  const width = m + 1;
  const Cells = Math.max(n, m) < LARGEST_UINT16 ? Uint16Array : Uint32Array;
  const cells = new Cells((n + 1) * width);
  // Numbers compare faster than texts.
  const numbers = new Map<string, number>();
  const numberOf = (item: string) => {
    const known = numbers.get(item) ?? numbers.size;
    numbers.set(item, known);
    return known;
  };
  const [old, current] = [eski, yeni].map((items) => Uint32Array.from(items, numberOf));
  for (let i = n - 1; i >= 0; i--) {
    const item = old?.[i];
    // The neighbours to the right: of this row, and of the one below.
    let [next, diagonal] = [0, 0];
    for (let j = m - 1; j >= 0; j--) {
      const below = cells[(i + 1) * width + j] ?? 0;
      next = item === current?.[j] ? diagonal + 1 : Math.max(below, next);
      diagonal = below;
      cells[i * width + j] = next;
    }
  }
  return cells;
}
