// Where a book names nothing but the sellers, its amounts tell what may have been bought for years: an espresso machine among a
// café's coffee, rent and power.
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { partyKey } from '../../text/party-key.ts';
import { type BookEntryKind, SALES_KINDS } from './entries.ts';
import { mayNameCar, namesModelAlone, namesVehicleAlone } from './larger-vehicles.ts';
import { FILLER, withoutMaterial } from './ordinary-words.ts';
import {
  boughtOf,
  FIRM,
  mayBeAsset,
  mayBeOfTrade,
  namesImprovement,
  namesUpkeep,
  PRICE_OF_VEHICLE,
  paysForUse,
  sellsThings,
} from './uncounted.ts';

interface Trade {
  kind: BookEntryKind;
  description: string;
  counterparty: string | null;
  /** Of the limit up to which a thing may be deducted at once. */
  timesLimit: number;
  isTaxed: boolean;
  /** Whose tax is withheld has earned a fee and sold nothing. */
  isFee?: boolean;
  /** Rent, wages, power: it says nothing of what else is bought. */
  isBill?: boolean;
}

/** Fewer costs tell of no habit. */
const FEWEST_COSTS = 5;
/** Of what the business mostly pays. */
const FAR_ABOVE = 5;
/** Of the dearest of its other sellers. */
const MORE_THAN_ANY = 1.5;
/** Whoever trades, builds or mends buys goods and material of many prices, but hardly one for so many times as much as any other. */
const FEWEST_TRADES = 2;
const BEYOND_ANY = 5;
/** A seller answers for what costs about as much: he who mends a car sells the next one. */
const AS_MUCH = 3;

/** Who trades, makes or builds buys goods and material from whomever has them. */
const USES_GOODS = /^(?:0|1|2|3[0-3]|4[1-7])/;
/** Cloth, parts and what is sold again have any name and come from anybody; the goods of a baker, a café or a hairdresser don't. */
const hasFewGoods = (code: string): boolean => code !== '' && (!USES_GOODS.test(code) || /^1[01]/.test(code));
/** Whoever is called so sells what is used up, lets premises or works for others. */
const SELLS_OTHERWISE =
  /\b(?:gida|toptan\w*|market\w*|kasap|et|sut|kahve\w*|petrol\w*|akaryakit|turizm|otel\w*|gayrimenkul|emlak\w*|insaat|yapi|avm|plaza|is (?:merkezi|hani)|ishani|site(?:si)?|kooperatif\w*|ambalaj|matbaa\w*|kirtasiye|tekstil|kargo|lojistik|enerji|telekom\w*|iletisim|\w*bank\w*|belediye\w*|muhasebe\w*|\w*musavir\w*|hukuk\w*|avukat\w*|noter\w*|vakif|vakfi|dernek|dernegi|medya|ajans\w*)\b/;

/** Whoever makes vehicles or deals in them: "Tofaş Oto Ticaret", "Umut Oto Galeri", but not "Oto Yedek Parça". */
const SELLS_VEHICLES =
  /^(?!.*\b(?:yedek|parca\w*|lasti[kg]\w*|yikama|kirala\w*|rent|filo|ekspertiz|sigorta\w*|boya\w*|kaporta\w*|aku\w*|cam|egzoz|aksesuar\w*|sanat|resim)\b).*\b(?:otomotiv|oto|otomobil\w*|otokoc|galeri\w*|motorlu (?:arac|tasit)\w*|motors|kamyon\w*|traktor\w*|treyler|dorse|tofas|renault|ford|fiat|toyota|hyundai|honda|peugeot|citroen|opel|volkswagen|mercedes|bmw|audi|skoda|nissan|togg|dacia|isuzu|iveco|scania|volvo|temsa|karsan)\b/;
/** A lorry's name tells who carried it. */
const CARRIES = /^49/;
/** Who mends them, sells their parts or lets them drives his own. */
const DEALS_IN_VEHICLES = /^(?:45[14]|46(?:6|7[13])|478[13])/;

/** Who builds, fits out or mends for others does so with what he buys. */
const IMPROVES_FOR_OTHERS = /^(?:16|25|3[13]|4[1-3]|45|681|71|741|953)/;

/** Who builds, makes, mends or sells such things buys material for them. */
const USES_MATERIAL = /^(?:[0-3]|4[1-36]|45|475|681|71|74|81|95)/;

/** They are paid much for what lasts or is private as well: a renovation, a website, a journey. */
const SELL_EITHER =
  /\b(?:insaat|yapi|emlak\w*|gayrimenkul|turizm|seyahat|ajans\w*|medya|reklam\w*|yazilim)\b/g;

const PAPER =
  /^(?:e|e?arsiv|fat|fatura\w*|belge\w*|alis\w*|alim\w*|satis\w*|gider\w*|gelir\w*|masraf\w*|muhtelif|cesitli)$/;
/** "Alış faturası" tells no more of what was traded than the party's name. */
export const namesPartyAlone = ({
  description,
  counterparty,
}: Pick<Trade, 'description' | 'counterparty'>): boolean =>
  description === counterparty ||
  normalizeImportText(description)
    .split(' ')
    .every((word) => FILLER.test(word) || PAPER.test(word));

/** A website that costs far more than what else is bought isn't its yearly fee, and a journey may be the owner's own. */
const TOLD_BY_PRICE = /\b(?:tur|gezi|web|site)(?:u|si)?\b/g;
const SELLS_JOURNEYS = /^(?:49|5[015]|79|85)/;
/** Who buys other things above the limit more often buys them for his trade. */
const SELDOM = 2;

/** Whether a client hardly buys anything else that costs nearly as much, but for his bills. */
function isRare(trade: Trade, spent: readonly Trade[]): boolean {
  let count = 0;
  for (const other of spent)
    if (
      other !== trade &&
      !other.isBill &&
      other.timesLimit > 1 &&
      other.timesLimit * BEYOND_ANY > trade.timesLimit
    ) {
      count += 1;
      if (count > SELDOM) return false;
    }
  return true;
}

const USED = /^(?:eski|kullanilmis|(?:2|ikinci) el) /;
const SOLD = /\b(?:satis|satil|satti|devir|devri)/;
const ASSET_SOLD = /\b(?:demirbas|sabit kiymet|duran varlik|iktisadi kiymet)\w* (?:satis|devir|devri)/;
/** Of the limit, what is told to be dear where next to nothing stands beside it. */
const leastBeside = (count: number): number => (count < FEWEST_TRADES ? FAR_ABOVE : 1);

const isSpent = ({ kind }: Trade): boolean => kind === 'gider' || kind === 'emtia_alis';
const nameOf = ({ description }: Trade): string => normalizeImportText(description);
const partyOf = ({ counterparty, description }: Trade): string =>
  partyKey(counterparty) || partyKey(description);

/** What a trade is held against: the dearest other one, the dearest of its own party, and how many there are. */
interface Others {
  most: number;
  ofParty: number;
  count: number;
}

interface Client {
  code: string;
  median: number;
  spent: readonly Trade[];
  /** What he has bought before. */
  known: ReadonlySet<string>;
}

/**
 * Of trades those that stand far above the others. What was found counts for nothing in what is usual: a car and a machine may
 * be bought in one month. `before` are trades that are known already.
 */
function farAbove(
  trades: readonly Trade[],
  isFound: (trade: Trade, usual: Others) => boolean,
): ReadonlySet<Trade> {
  const found = new Set<Trade>();
  const dearest = trades.toSorted((a, b) => b.timesLimit - a.timesLimit);
  const ofParties = Map.groupBy(dearest, partyOf);
  let most: number | null = null;
  for (const [at, trade] of dearest.entries()) {
    if (trade.timesLimit <= 1) break;
    const usual = {
      most: most ?? dearest[at + 1]?.timesLimit ?? 0,
      ofParty: ofParties.get(partyOf(trade))?.find((other) => other !== trade)?.timesLimit ?? 0,
      count: trades.length - 1 - found.size,
    };
    if (isFound(trade, usual)) found.add(trade);
    else most ??= trade.timesLimit;
  }
  return found;
}

/** Whether a purchase of which its description tells was made for years, or for the owner himself. */
function isDearThing(
  trade: Trade,
  { most, ofParty, count }: Others,
  { code, median, spent, known }: Client,
): boolean {
  const { kind, timesLimit } = trade;
  const [text, name] = [nameOf(trade), normalizeImportText(trade.counterparty)];
  if (namesImprovement(text)) return !IMPROVES_FOR_OTHERS.test(code);
  // Of what its name tells to be a thing the user is told anyway.
  if (mayBeAsset(text, timesLimit)) return false;
  const thing = !code || USES_MATERIAL.test(code) ? text : withoutMaterial(text);
  const open = SELLS_JOURNEYS.test(code) ? thing : thing.replace(TOLD_BY_PRICE, ' ').trim();
  if (namesUpkeep(open) || SELLS_OTHERWISE.test(open)) return false;
  if (timesLimit <= ofParty * AS_MUCH || timesLimit < leastBeside(count)) return false;
  if (mayNameCar(text) || namesVehicleAlone(text) || SELLS_VEHICLES.test(name))
    return !DEALS_IN_VEHICLES.test(code) && timesLimit >= most * BEYOND_ANY;
  const seller = name.replace(SELL_EITHER, '');
  // A list of purchases calls all of them goods, a baker's oven too.
  const isFarAbove =
    kind === 'gider'
      ? timesLimit >= median * FAR_ABOVE && isRare(trade, spent)
      : hasFewGoods(code) && count >= FEWEST_TRADES && timesLimit >= most * BEYOND_ANY;
  return !known.has(text) && !paysForUse(seller) && !SELLS_OTHERWISE.test(seller) && isFarAbove;
}

interface Business {
  before?: readonly Trade[];
  naceCode: string | null;
  sellsGoods: boolean;
}

/**
 * Costs of which only the seller is told, and that were bought for years by what he sells, or by their price beside all others.
 * Goods that are bought to be sold come from new sellers, too: a trade is asked only where it tells them apart, about who sells
 * such things to others, or where nothing else costs nearly as much.
 */
export function dearOfStrangers<Entry>(
  entries: readonly Entry[],
  tradeOf: (entry: Entry) => Trade,
  { before = [], naceCode, sellsGoods }: Business,
): Entry[] {
  const own = entries.map((entry) => [entry, tradeOf(entry)] as const);
  const spent = [...own.map(([, trade]) => trade), ...before].filter(isSpent);
  const prices = spent.map(({ timesLimit }) => timesLimit).sort((a, b) => a - b);
  const median = prices[Math.floor((prices.length - 1) / 2)] ?? 0;
  const code = naceCode?.replace(/\D/g, '') ?? '';
  const areGoodsApart = spent.some(({ kind }) => kind === 'emtia_alis');
  const usesGoods = sellsGoods && !areGoodsApart && (!code || USES_GOODS.test(code));
  const isTaxTold = spent.some(({ isTaxed }) => isTaxed);
  const client = { code, median, spent, known: new Set(before.map(nameOf)) };
  const found = farAbove(spent, (trade, others) => {
    const { kind, counterparty, timesLimit, isTaxed } = trade;
    const { most, ofParty, count } = others;
    const name = normalizeImportText(counterparty);
    if (!namesPartyAlone(trade)) return isDearThing(trade, others, client);
    const isFirm = FIRM.test(name) || sellsThings(name) || (kind === 'emtia_alis' && hasFewGoods(code));
    if (!name || !(isTaxTold ? isTaxed : isFirm)) return false;
    const isBeyond = count >= FEWEST_TRADES && timesLimit >= most * BEYOND_ANY;
    if (timesLimit > PRICE_OF_VEHICLE && SELLS_VEHICLES.test(name))
      return timesLimit > ofParty * AS_MUCH && (!DEALS_IN_VEHICLES.test(code) || isBeyond);
    if (paysForUse(name)) return false;
    if (sellsThings(name)) {
      const bought = code ? boughtOf(code, name) : buysThings(spent) ? 'goods' : 'either';
      return bought === 'kept' || (timesLimit > ofParty * AS_MUCH && (bought === 'either' || isBeyond));
    }
    const isFarAbove =
      count >= FEWEST_COSTS && timesLimit >= median * FAR_ABOVE && timesLimit >= most * MORE_THAN_ANY;
    return (
      !ofParty && !SELLS_OTHERWISE.test(name) && (isBeyond || (kind === 'gider' && !usesGoods && isFarAbove))
    );
  });
  return own.flatMap(([entry, trade]) => (found.has(trade) ? [entry] : []));
}

/** Without a code the sellers tell whether a business deals in machines and furniture itself. */
const buysThings = (spent: readonly Trade[]): boolean =>
  spent.filter(({ counterparty }) => sellsThings(normalizeImportText(counterparty))).length * 2 >=
  spent.length;

/**
 * Sales of which only the buyer is told: who deals in vehicles or machines has bought an old one from somebody who sells none,
 * and who pays so many times what any other customer does may have, too.
 */
export function soldToStrangers<Entry>(
  entries: readonly Entry[],
  tradeOf: (entry: Entry) => Trade,
  { before = [], naceCode }: Pick<Business, 'before' | 'naceCode'>,
): Entry[] {
  const own = entries.map((entry) => [entry, tradeOf(entry)] as const);
  const sales = [...own.map(([, trade]) => trade), ...before].filter(({ kind }) =>
    SALES_KINDS.includes(kind),
  );
  const code = naceCode?.replace(/\D/g, '') ?? '';
  // "34 ABC 123" alone may have carried something.
  const isNamed = (trade: Trade) => {
    const text = nameOf(trade);
    if (ASSET_SOLD.test(text)) return true;
    if (!SOLD.test(text) || !namesVehicleAlone(text)) return false;
    // Goods of that name cost less, or are sold again and again.
    const isSoldAgain = () => sales.some((other) => other !== trade && nameOf(other) === text);
    return !namesModelAlone(text) || (trade.timesLimit > PRICE_OF_VEHICLE && !isSoldAgain());
  };
  // Who sells little else deals in them.
  const named = sales.filter(isNamed);
  const areGoods = named.length > 1 && named.length * 2 > sales.length;
  const found = farAbove(sales, (trade, { most, ofParty, count }) => {
    const name = normalizeImportText(trade.counterparty);
    if (DEALS_IN_VEHICLES.test(code) || trade.isFee) return false;
    if (isNamed(trade)) return !areGoods;
    if (ofParty) return false;
    if (!namesPartyAlone(trade)) {
      const text = normalizeImportText(trade.description);
      const used = text.replace(USED, '');
      const thing = used.replace(/ (?:satis|satil)\w*(?: .*)?$/, '');
      return (
        (SELLS_VEHICLES.test(name) ||
          mayNameCar(thing) ||
          (namesVehicleAlone(thing) && !CARRIES.test(code)) ||
          // A grocer sells no counters.
          ((used !== text || (code !== '' && thing !== used && !mayBeOfTrade(code, thing))) &&
            mayBeAsset(thing, trade.timesLimit))) &&
        !namesUpkeep(thing) &&
        trade.timesLimit >= Math.max(most * BEYOND_ANY, leastBeside(count))
      );
    }
    return (
      name !== '' &&
      (SELLS_VEHICLES.test(name)
        ? count >= FEWEST_TRADES && trade.timesLimit >= most * BEYOND_ANY
        : count >= FEWEST_COSTS && trade.timesLimit >= most * BEYOND_ANY * 2)
    );
  });
  return own.flatMap(([entry, trade]) => (found.has(trade) ? [entry] : []));
}
