import { z } from 'zod';
import type { CryptoCoin } from '#shared/contracts/kur/kripto.ts';
import { D, decimalText } from '#shared/money/decimal.ts';
import { parseJson } from '#shared/wire/parse-json.ts';

const API = 'https://api.coingecko.com/api/v3';
const LIST_SIZE = 250;

/** The assets with the largest market value, priced in lira. */
export const MARKETS_URL = `${API}/coins/markets?vs_currency=try&order=market_cap_desc&per_page=${LIST_SIZE}&page=1&price_change_percentage=24h`;

export const dollarPricesUrl = (coins: readonly CryptoCoin[]): string =>
  `${API}/simple/price?vs_currencies=usd&ids=${coins.map(({ coinId }) => encodeURIComponent(coinId)).join(',')}`;

const marketItem = z
  .object({
    id: z.string().min(1),
    symbol: z.string().min(1).toUpperCase(),
    name: z.string().min(1),
    current_price: z.number().positive(),
    price_change_percentage_24h: z.number().nullish().catch(null),
    market_cap_rank: z.int().nullish().catch(null),
  })
  .transform((item): CryptoCoin => {
    const change = item.price_change_percentage_24h ?? null;
    return {
      coinId: item.id,
      symbol: item.symbol,
      name: item.name,
      priceTry: decimalText(D(item.current_price)),
      priceUsd: null,
      change24h: change === null ? null : decimalText(D(change)),
      rank: item.market_cap_rank ?? null,
    };
  });

/** The assets of a market list, the largest first; none when it can't be read. */
export function parseMarkets(text: string): { coins: CryptoCoin[]; dropped: number } | null {
  const items = parseJson(text);
  if (!Array.isArray(items)) return null;
  const coins = new Map<string, CryptoCoin>();
  for (const item of items) {
    const coin = marketItem.safeParse(item).data;
    if (coin && !coins.has(coin.coinId)) coins.set(coin.coinId, coin);
  }
  return coins.size ? { coins: [...coins.values()], dropped: items.length - coins.size } : null;
}

const dollarPrices = z.record(z.string(), z.object({ usd: z.number().nullish().catch(null) }));

/** Dollar prices by asset id; none when the answer can't be read. An asset without a price isn't in it. */
export function parseSimplePrice(text: string): Map<string, string> | null {
  const prices = dollarPrices.safeParse(parseJson(text)).data;
  if (!prices) return null;
  return new Map(
    Object.entries(prices).flatMap(([coinId, { usd }]) =>
      usd && usd > 0 ? [[coinId, decimalText(D(usd))] as const] : [],
    ),
  );
}
