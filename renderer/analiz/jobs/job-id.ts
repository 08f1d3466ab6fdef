const RANDOM_PART_LENGTH = 8;
const BASE = 36;

/** Names a long operation before it is called, so that the window can watch and cancel it meanwhile. */
export function newJobId(prefix: string): string {
  const random = Array.from(crypto.getRandomValues(new Uint8Array(RANDOM_PART_LENGTH)), (byte) =>
    (byte % BASE).toString(BASE),
  );
  return `${prefix}-${Date.now().toString(BASE)}-${random.join('')}`;
}
