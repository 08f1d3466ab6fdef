/** The service from which the prices come. */
export const CRYPTO_SOURCE = 'CoinGecko';
export const CRYPTO_WATCHLIST_MAX = 10;
export const CRYPTO_DEFAULT_WATCHLIST = ['BTC', 'ETH'];

/** The currencies in which the top bar may tell the prices. */
export const CRYPTO_STRIP_CURRENCIES = ['TRY', 'USD'] as const;
export type CryptoStripCurrency = (typeof CRYPTO_STRIP_CURRENCIES)[number];

/** The followed symbols as they may be used, whatever was stored. */
export function sanitizeWatchlist(stored: readonly unknown[]): string[] {
  const texts = stored.filter((entry) => typeof entry === 'string');
  const symbols = new Set(texts.map((text) => text.trim().toUpperCase()).filter(Boolean));
  return symbols.size ? [...symbols].slice(0, CRYPTO_WATCHLIST_MAX) : [...CRYPTO_DEFAULT_WATCHLIST];
}
