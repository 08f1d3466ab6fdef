interface Version {
  /** Major, minor and patch. */
  numbers: readonly [number, number, number];
  /** What follows the hyphen of a preview: "beta.2". */
  pre: string | null;
}

export function parseVersion(text: string): Version | null {
  const match = /^v?(\d+)\.(\d+)\.(\d+)(?:-([\dA-Za-z.-]+))?(?:\+[\dA-Za-z.-]+)?$/.exec(text.trim());
  if (!match) return null;
  const [, major, minor, patch, pre = null] = match;
  return { numbers: [Number(major), Number(minor), Number(patch)], pre };
}

type Order = -1 | 0 | 1;

function order<Value extends number | string>(a: Value, b: Value): Order {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}

/** The order of two program versions; none when one of the texts is no version. */
export function compareVersions(a: string, b: string): Order | null {
  const [first, second] = [parseVersion(a), parseVersion(b)];
  if (!first || !second) return null;
  for (const place of [0, 1, 2] as const) {
    const difference = order(first.numbers[place], second.numbers[place]);
    if (difference) return difference;
  }
  return comparePre(first.pre, second.pre);
}

/** A finished version comes after its previews; those are compared part by part, numbers as numbers. */
export function comparePre(a: string | null, b: string | null): Order {
  if (a === b) return 0;
  if (a === null) return 1;
  if (b === null) return -1;
  const [first, second] = [a.split('.'), b.split('.')];
  for (const [index, part] of first.entries()) {
    const other = second[index];
    if (other === undefined) return 1;
    const difference = comparePart(part, other);
    if (difference) return difference;
  }
  return order(first.length, second.length);
}

function comparePart(a: string, b: string): Order {
  const [isNumber, isOtherNumber] = [a, b].map((part) => /^\d+$/.test(part));
  if (isNumber && isOtherNumber) return order(Number(a), Number(b));
  if (isNumber !== isOtherNumber) return isNumber ? -1 : 1;
  return order(a, b);
}
