// Among a business's suppliers stands what its owner bought for himself, and what lasts for years: no name tells all of it, but
// whoever knows him sees it among the few sellers that his book doesn't have yet.
import { sumMinor } from '../../../../money/minor.ts';
import { partyKey } from '../../../../text/party-key.ts';
import type { BookEntryKind } from '../../entries.ts';
import { placeOf } from '../doubts.ts';
import type { ImportedEntry } from '../imported-rows.ts';

export interface NewSeller {
  name: string;
  /** As what his invoices count. */
  kind: BookEntryKind;
  amountMinor: number;
  /** His entries, as they may be left out. */
  rows: string[];
}

/** The largest first. */
export const newSellersOf = (entries: readonly ImportedEntry[]): NewSeller[] =>
  [
    ...Map.groupBy(
      entries,
      ({ kind, counterparty, description }) => `${kind} ${partyKey(counterparty ?? description)}`,
    ).values(),
  ]
    .flatMap((own) =>
      own[0]
        ? {
            name: own[0].counterparty ?? own[0].description,
            kind: own[0].kind,
            amountMinor: Number(sumMinor(own.map(({ amountMinor }) => amountMinor))),
            rows: own.map(placeOf),
          }
        : [],
    )
    .sort((one, other) => other.amountMinor - one.amountMinor);
