/** What a form found wrong with its own fields before anything was sent. */
export class FieldErrors extends Error {
  readonly errors: Readonly<Record<string, string>>;

  constructor(errors: Readonly<Record<string, string>>) {
    super('Formdaki alanlar geçerli değil.');
    this.errors = errors;
  }
}

/** Stops a save when any field has a message. */
export function throwIfErrors(errors: Readonly<Record<string, string | null | undefined>>): void {
  const found = Object.entries(errors).filter((entry): entry is [string, string] => Boolean(entry[1]));
  if (found.length) throw new FieldErrors(Object.fromEntries(found));
}
