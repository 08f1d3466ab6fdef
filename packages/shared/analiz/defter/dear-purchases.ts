// Where a book names nothing but the sellers, its amounts tell what may have been bought for years: an espresso machine among a
// café's coffee, rent and power.
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { partyKey } from '../../text/party-key.ts';
import type { BookEntryKind } from './entries.ts';
import { FILLER } from './ordinary-words.ts';
import { FIRM, mayBeOfTrade, paysForUse, sellsThings } from './uncounted.ts';

interface Purchase {
  kind: BookEntryKind;
  description: string;
  counterparty: string | null;
  /** Of the limit up to which a thing may be deducted at once. */
  timesLimit: number;
  isTaxed: boolean;
}

/** Fewer costs tell of no habit. */
const FEWEST_COSTS = 5;
/** Of what the business mostly pays. */
const FAR_ABOVE = 5;
/** Of the dearest of its other sellers. */
const MORE_THAN_ANY = 1.5;

/** Who trades, makes or builds buys goods and material from whomever has them. */
const USES_GOODS = /^(?:0|1|2|3[0-3]|4[1-7])/;
/** Whoever is called so sells what is used up, lets premises or works for others. */
const SELLS_OTHERWISE =
  /\b(?:gida|toptan\w*|market\w*|kasap|et|sut|kahve\w*|petrol\w*|akaryakit|turizm|otel\w*|gayrimenkul|emlak\w*|insaat|yapi|avm|plaza|ambalaj|matbaa\w*|kirtasiye|tekstil|kargo|lojistik|enerji|telekom\w*|iletisim|\w*bank\w*|belediye\w*|muhasebe\w*|\w*musavir\w*|hukuk\w*|avukat\w*|noter\w*|vakif|vakfi|dernek|dernegi|medya|ajans\w*)\b/;

const PAPER = /^(?:e|e?arsiv|fat|fatura\w*|belge\w*|alis\w*|alim\w*|gider\w*|masraf\w*|muhtelif|cesitli)$/;
/** "Alış faturası" tells no more of what was bought than the seller's name. */
const namesSellerAlone = ({ description, counterparty }: Purchase): boolean =>
  description === counterparty ||
  normalizeImportText(description)
    .split(' ')
    .every((word) => FILLER.test(word) || PAPER.test(word));

const isSpent = ({ kind }: Purchase): boolean => kind === 'gider' || kind === 'emtia_alis';
const sellerOf = ({ counterparty, description }: Purchase): string =>
  partyKey(counterparty) || normalizeImportText(description);

/**
 * Costs of which only the seller is told, who got nothing else, and far more than is usual. Goods that are bought to be sold
 * come from new sellers, too: a trade is asked only where it tells them apart, or about who sells such things to others.
 */
export function dearOfStrangers<Entry>(
  entries: readonly Entry[],
  purchaseOf: (entry: Entry) => Purchase,
  {
    before = [],
    naceCode,
    sellsGoods,
  }: { before?: readonly Purchase[]; naceCode: string | null; sellsGoods: boolean },
): Entry[] {
  const own = entries.map((entry) => [entry, purchaseOf(entry)] as const);
  const spent = [...own.map(([, purchase]) => purchase), ...before].filter(isSpent);
  const prices = spent.map(({ timesLimit }) => timesLimit).sort((a, b) => a - b);
  const usual = prices[Math.floor(prices.length / 2)] ?? 0;
  const code = naceCode?.replace(/\D/g, '') ?? '';
  const areGoodsApart = spent.some(({ kind }) => kind === 'emtia_alis');
  const usesGoods = sellsGoods && !areGoodsApart && (!code || USES_GOODS.test(code));
  const isTaxTold = spent.some(({ isTaxed }) => isTaxed);
  const isDear = (purchase: Purchase): boolean => {
    const { kind, counterparty, timesLimit, isTaxed } = purchase;
    const name = normalizeImportText(counterparty);
    if (!isSpent(purchase) || !name || !namesSellerAlone(purchase)) return false;
    const isOfTrade = !code || mayBeOfTrade(code, name);
    // Who sells no such things has none among his goods.
    if (kind !== 'gider' && (isOfTrade || !sellsThings(name))) return false;
    if (timesLimit <= 1 || timesLimit < usual * FAR_ABOVE) return false;
    if (paysForUse(name) || SELLS_OTHERWISE.test(name) || !(isTaxTold ? isTaxed : FIRM.test(name)))
      return false;
    const seller = sellerOf(purchase);
    const others = spent.filter((other) => other !== purchase);
    return (
      others.every((other) => sellerOf(other) !== seller) &&
      (sellsThings(name)
        ? !code || !isOfTrade
        : !usesGoods && others.every((other) => timesLimit >= other.timesLimit * MORE_THAN_ANY))
    );
  };
  return spent.length > FEWEST_COSTS
    ? own.flatMap(([entry, purchase]) => (isDear(purchase) ? [entry] : []))
    : [];
}
