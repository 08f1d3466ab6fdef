import { byCurrency } from './currency-order.ts';
import { type Decimal, ZERO } from './decimal.ts';
import { type Figure, figure, lackingText, missing, partial } from './figure.ts';
import { mergeSources } from './merge-sources.ts';
import type { SourceRef } from './source-ref.ts';

/** Adds up amounts of one currency and remembers where they came from and which of them nobody knows. */
export class MoneyBucket {
  #total = ZERO;
  #count = 0;
  #estimated = false;
  readonly #references: SourceRef[] = [];
  readonly #unknown = new Set<string>();

  add(amount: Decimal, sources: readonly SourceRef[] = [], estimated = false): this {
    this.#total = this.#total.plus(amount);
    this.#estimated ||= estimated;
    return this.#note(sources);
  }

  /** An item without an amount: it never counts as zero, but makes the total partial. */
  addUnknown(label: string, sources: readonly SourceRef[] = []): this {
    this.#unknown.add(label);
    return this.#note(sources);
  }

  #note(sources: readonly SourceRef[]): this {
    for (const source of sources) this.#references.push(source);
    this.#count++;
    return this;
  }

  get value(): Decimal {
    return this.#total;
  }

  get count(): number {
    return this.#count;
  }

  get sources(): SourceRef[] {
    return mergeSources(this.#references);
  }

  get isEstimated(): boolean {
    return this.#estimated;
  }

  get unknownLabels(): string[] {
    return [...this.#unknown];
  }

  /** The options can't make a partial total look like a whole one. */
  figure(options: Partial<Pick<Figure, 'unit' | 'status' | 'note'>> = {}): Figure {
    if (this.#unknown.size) return partial(this.#total, this.sources, this.unknownLabels, 'para');
    const status = this.#estimated ? 'tahmini' : 'kesin';
    return figure(this.#total, this.sources, { unit: 'para', status, ...options });
  }
}

export interface MoneyItem {
  amount: Decimal;
  sources: readonly SourceRef[];
  estimated?: boolean | undefined;
  /** The name under which an item without a known amount is reported as missing. */
  unknown?: string | undefined;
}

/** The total of items of one currency. */
export function sumItems(items: Iterable<MoneyItem>): Figure {
  const bucket = new MoneyBucket();
  for (const { amount, sources, estimated, unknown } of items)
    if (unknown === undefined) bucket.add(amount, sources, estimated);
    else bucket.addUnknown(unknown, sources);
  return bucket.figure();
}

/** A total that stands alone: of amounts that are all unknown there is none, not zero. */
export function totalOf(items: readonly MoneyItem[]): Figure {
  const unknown = items.flatMap((item) => item.unknown ?? []);
  return items.length && unknown.length === items.length
    ? missing(lackingText([...new Set(unknown)]), [], unknown, 'para')
    : sumItems(items);
}

export const totalsByCurrency = (
  items: readonly (MoneyItem & { currency: string })[],
): { currency: string; figure: Figure }[] =>
  byCurrency(items).map(([currency, own]) => ({ currency, figure: sumItems(own) }));
