const MAX_LENGTH = 31;

/** Excel refuses a name that begins or ends with an apostrophe; a cut must not leave half a character. */
const cut = (name: string, length: number) =>
  name.slice(0, length).replace(/^['\s]+|['\s\p{Surrogate}]+$/gu, '');

/** Excel itself compares without Turkish rules: to it "GIDER" and "Gider" are one sheet. */
const keysOf = (name: string) => [name.toLocaleLowerCase('tr'), name.toLowerCase()];

/** A name that a workbook accepts and doesn't hold yet; it is added to `used`. */
export function sheetName(wished: string, used: Set<string>): string {
  const base = cut(wished.replace(/[\\/?*[\]:\s\p{Cc}]+/gu, ' ').trim(), MAX_LENGTH) || 'Sayfa';
  let name = base;
  for (let number = 2; keysOf(name).some((key) => used.has(key)); number++) {
    const suffix = ` ${number}`;
    name = cut(base, MAX_LENGTH - suffix.length) + suffix;
  }
  for (const key of keysOf(name)) used.add(key);
  return name;
}
