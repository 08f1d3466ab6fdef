// What a bank's new list says of the items that an earlier one, or the user, has recorded.
import { identityKey } from '../../text/folding.ts';

/** A recorded product that a line of the list may be. */
export interface OpenItem {
  id: string;
  bankId: string;
  currency: string;
  due: string | null;
  /** What is still owed. */
  amountMinor: number | null;
  /** What was paid of the whole that the record names. */
  paidMinor: number;
  vendor: string;
  reference: string;
  riskDate: string | null;
  /** The day of the last payment that lowered it. */
  paidOn: string | null;
  importKey: string | null;
}

interface Line {
  bankId: string | null;
  currency: string;
  due: string;
  amountMinor: number | null;
  /** What the list says to have been paid of it. */
  paidMinor: number;
  vendor: string;
  reference: string;
}

/** None for a line or an item without a reference. */
const referenceOf = ({ bankId, currency, reference }: Line | OpenItem) =>
  reference.trim() && identityKey(bankId ?? '', currency, reference);

/** Where one side doesn't tell, nothing speaks against it. */
const agrees = (a: string, b: string): boolean => !a.trim() || !b.trim() || identityKey(a) === identityKey(b);

const invoiceOf = ({ bankId, currency, vendor, amountMinor }: Line | OpenItem) =>
  vendor.trim() && identityKey(bankId ?? '', currency, vendor, String(amountMinor));

const isTheSame = (line: Line, item: OpenItem): boolean =>
  line.bankId === item.bankId &&
  line.currency === item.currency &&
  line.due === item.due &&
  line.amountMinor === item.amountMinor &&
  agrees(line.vendor, item.vendor) &&
  agrees(line.reference, item.reference);

export class OpenItems {
  readonly #left: Set<OpenItem>;

  constructor(items: readonly OpenItem[]) {
    this.#left = new Set(items);
  }

  #take(fits: (item: OpenItem) => boolean): OpenItem | undefined {
    const found = [...this.#left].find(fits);
    if (found) this.#left.delete(found);
    return found;
  }

  /** What was paid, as recorded, of an item whose line states the whole of it; a smaller amount is what the bank has left open. */
  paidOf(line: Line): number {
    const reference = referenceOf(line);
    const found = [...this.#left].filter(
      (item) =>
        item.paidMinor > 0 &&
        (line.amountMinor ?? 0) >= (item.amountMinor ?? 0) + item.paidMinor &&
        (reference
          ? referenceOf(item) === reference && agrees(line.vendor, item.vendor)
          : isTheSame({ ...line, amountMinor: item.amountMinor }, item)),
    );
    const item = found.find(({ due }) => due === line.due) ?? (found.length === 1 ? found[0] : undefined);
    return item?.paidMinor ?? 0;
  }

  /** The item as the line has it. */
  unchanged = (line: Line) => this.#take((item) => isTheSame(line, item));

  /** The item that bears the line's reference, whatever else has changed. */
  ofReference(line: Line): OpenItem | undefined {
    const reference = referenceOf(line);
    return reference
      ? this.#take((item) => referenceOf(item) === reference && agrees(line.vendor, item.vendor))
      : undefined;
  }

  /** An invoice without a number of which the bank has paid a part: another one of that day would leave this one in the list. */
  partlyPaid(line: Line): OpenItem | undefined {
    const owed = line.amountMinor ?? 0;
    const isPartOf = (item: OpenItem) =>
      (item.amountMinor ?? 0) > owed &&
      line.vendor.trim() !== '' &&
      isTheSame({ ...line, amountMinor: item.amountMinor }, item);
    const found = [...this.#left].filter(isPartOf);
    const whole = found.find(({ amountMinor }) => amountMinor === owed + line.paidMinor);
    const [nearest] = found.sort((a, b) => (a.amountMinor ?? 0) - (b.amountMinor ?? 0));
    return this.#take((item) => item === (whole ?? nearest));
  }

  /** An invoice that isn't due yet and is gone from the list was put off, when a later one of the same amount is new. */
  putOff(line: Line, asOf: string): OpenItem | undefined {
    const invoice = invoiceOf(line);
    return invoice
      ? this.#take(
          ({ due, ...item }) =>
            due !== null &&
            due >= asOf &&
            due < line.due &&
            agrees(line.reference, item.reference) &&
            invoiceOf({ due, ...item }) === invoice,
        )
      : undefined;
  }

  /** What no line speaks of. */
  lacking = (): OpenItem[] => [...this.#left];
}
