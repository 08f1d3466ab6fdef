// Invoices of which a list tells nothing but the other party, as the tax authority's own lists do: among the goods and the bills
// stand the car, the machine and what the owner bought for his home.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { sameParty } from '../../../../text/party-key.ts';
import { dearOfStrangers, namesPartyAlone, soldToStrangers } from '../../dear-purchases.ts';
import { sellsToHouseholds } from '../../household-sellers.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { sellsThings } from '../../uncounted.ts';
import type { CountedInvoice } from '../book/paid-invoices.ts';
import { taxedInvoices } from '../book/told-already.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { type CountedList, paysTax } from './counted-list.ts';
import type { BookedName } from './unclear-entries.ts';

export interface ToldByParty {
  /** Costs that may be the price of what lasts for years. */
  assets: ImportedEntry[];
  /** Sales that may be those of such things. */
  soldAssets: ImportedEntry[];
  /** What the owner may have bought for himself. */
  household: ImportedEntry[];
}

type Trades = Pick<ToldByParty, 'assets' | 'soldAssets'>;

function assetsTraded(
  counted: CountedList,
  ofHome: readonly ImportedEntry[],
  isAtHome: (entry: ImportedEntry) => boolean,
): Trades {
  const { list } = counted;
  // A year's school says nothing of what the business mostly pays; only furniture may be for either.
  const entries = counted.entries.filter(
    (entry) => !ofHome.includes(entry) || sellsThings(normalizeImportText(entry.counterparty)),
  );
  const { booked = [], refused = [], naceCode = null, directLimitMinor } = list;
  if (!directLimitMinor || !paysTax(counted)) return { assets: [], soldAssets: [] };
  const tradeOf = (entry: ImportedEntry | CountedInvoice | BookedName) => ({
    kind: entry.kind,
    description: entry.description,
    counterparty: 'counterparty' in entry ? entry.counterparty : null,
    timesLimit: entry.amountMinor / directLimitMinor,
    isTaxed: 'vatMinor' in entry && entry.vatMinor > 0,
  });
  const invoices = taxedInvoices(list);
  const business = {
    before: (invoices.length ? invoices : booked).map(tradeOf),
    naceCode,
    sellsGoods: list.bookType !== 'serbest_meslek',
  };
  // What its user left out before he wrote it as an asset stays left out.
  const isBooked = ({ amountMinor }: ImportedEntry) =>
    booked.some((one) => one.kind === 'demirbas' && one.amountMinor === amountMinor) &&
    !refused.some((one) => one.isSingle && one.amountMinor === amountMinor);
  return {
    assets: dearOfStrangers(entries, tradeOf, business).filter(
      (entry) => !isAtHome(entry) && !isBooked(entry),
    ),
    soldAssets: soldToStrangers(entries, tradeOf, business),
  };
}

/** Whoever is in the book already was asked about, or has always been paid by the business. */
function boughtForHome({ list, entries, money }: CountedList): ImportedEntry[] {
  const { isOfOnePerson, naceCode, invoices = [], listed = [], booked = [] } = list;
  if (!isOfOnePerson) return [];
  const mayBe = entries.filter((entry) => {
    const { counterparty, description } = entry;
    const text = normalizeImportText(description);
    return (
      // Goods that the list itself calls so are told.
      money.isPaidOut(entry) &&
      !money.hasNoPaper(entry) &&
      sellsToHouseholds(normalizeImportText(counterparty), naceCode) &&
      (namesPartyAlone(entry) || !isOrdinaryCost(text))
    );
  });
  if (!mayBe.length) return [];
  const known = new Set([
    ...[...invoices, ...listed].map((entry) => entry.counterparty),
    ...booked.map(({ description }) => description),
  ]);
  return mayBe.filter(({ counterparty }) => ![...known].some((party) => sameParty(party, counterparty)));
}

export function toldByParty(
  counted: CountedList,
  isAtHome: (entry: ImportedEntry) => boolean,
  isAsked: (entry: ImportedEntry) => boolean,
): ToldByParty {
  const ofHome = boughtForHome(counted);
  const { assets, soldAssets } = assetsTraded(counted, ofHome, isAtHome);
  return {
    assets: assets.filter((entry) => !isAsked(entry)),
    soldAssets,
    household: ofHome.filter((entry) => !assets.includes(entry) && !isAsked(entry)),
  };
}
