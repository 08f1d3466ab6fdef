/*
 * Declares the contracts for crypto prices, which are shown for information and don't enter the
 * books. One view schema holds settings, followed prices and the state of the last fetch; reading,
 * refreshing and saving settings give it back, so a window can replace its whole state from one
 * answer. A separate list offers the assets of the last snapshot to choose from.
 */
import { z } from 'zod';
import { CRYPTO_STRIP_CURRENCIES, CRYPTO_WATCHLIST_MAX } from '../../kur/kripto.ts';
import { defineProcedure } from '../define.ts';

/** One asset of the last price snapshot; the prices are decimal text. */
export const cryptoCoinSchema = z.object({
  coinId: z.string(),
  /** In upper case; two assets may share one. */
  symbol: z.string(),
  name: z.string(),
  priceTry: z.string(),
  priceUsd: z.string().nullable(),
  /** In per cent. */
  change24h: z.string().nullable(),
  /** The place by market value. */
  rank: z.int().nullable(),
});
export type CryptoCoin = z.output<typeof cryptoCoinSchema>;

/**
 * A followed asset's price: the rank is dropped, and the time and source are added to each quote.
 */
const quoteSchema = cryptoCoinSchema
  .omit({ rank: true })
  .extend({ fetchedAt: z.string(), source: z.string() });
export type CryptoQuote = z.output<typeof quoteSchema>;

/**
 * fetchedAt and lastAttemptAt are separate because a failed attempt leaves the stored prices, and
 * so their age, as they were. missingSymbols keeps a followed symbol visible when it has no entry
 * in quotes.
 */
const cryptoViewSchema = z.object({
  enabled: z.boolean(),
  /** The program may use the network in this run. */
  networkEnabled: z.boolean(),
  /** The followed symbols. */
  watchlist: z.array(z.string()),
  stripCurrency: z.enum(CRYPTO_STRIP_CURRENCIES),
  /** 0 while the settings have never been saved. */
  settingsVersion: z.int(),
  quotes: z.array(quoteSchema),
  /** Followed symbols that the last snapshot lacks. */
  missingSymbols: z.array(z.string()),
  fetchedAt: z.string().nullable(),
  lastAttemptAt: z.string().nullable(),
  online: z.boolean(),
  lastError: z.string().nullable(),
  source: z.string(),
});
export type CryptoView = z.output<typeof cryptoViewSchema>;

/**
 * The one list for both the schema and the type below; "as const" keeps the literals, without
 * which the type would be plain string.
 */
export const CRYPTO_FETCH_STATUSES = [
  'guncellendi',
  'ayar_kapali',
  'kapali',
  'sinir',
  'hata',
  'cevrimdisi',
] as const;
export type CryptoFetchStatus = (typeof CRYPTO_FETCH_STATUSES)[number];

const NO_MONTH = 'Kripto fiyatları yalnız bilgi içindir; muhasebe tutarını değiştirmez.';

export const kriptoLatest = defineProcedure({
  name: 'kripto.latest',
  description:
    'Takip edilen kripto varlıkların son fiyatlarını ve kripto ayarlarını verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: cryptoViewSchema,
  permission: 'read',
});

/**
 * Leaves out change24h but keeps rank, the reverse of a quote, which has the change and no rank.
 */
export const kriptoListe = defineProcedure({
  name: 'kripto.liste',
  description: 'Son alınan fiyat listesindeki bütün kripto varlıkları verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({
    enabled: z.boolean(),
    fetchedAt: z.string().nullable(),
    source: z.string(),
    coins: z.array(cryptoCoinSchema.omit({ change24h: true })),
  }),
  permission: 'read',
});

/**
 * Asks just for "read" although it stores prices, so whoever may see them may also refresh them;
 * the audit flag is set all the same. latest comes back whatever the status is.
 */
export const kriptoRefresh = defineProcedure({
  name: 'kripto.refresh',
  description:
    'Kripto fiyatlarını şimdi alır ve kaydeder. Fiyatlar alınamazsa son kayıtlı olanlar kullanılmaya devam eder.',
  input: z.object({}),
  output: z.object({
    status: z.enum(CRYPTO_FETCH_STATUSES),
    message: z.string(),
    /** The number of prices added to the history. */
    count: z.int(),
    latest: cryptoViewSchema,
  }),
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Each symbol is trimmed, then put in upper case, then checked: " btc " becomes "BTC", and a blank
 * one fails. An empty watchlist is refused even with enabled false, so switching off must still
 * send a list. version may be 0, which matches settings that were never saved. A stripCurrency
 * left out stays undefined instead of getting a default.
 */
export const kriptoUpdateSettings = defineProcedure({
  name: 'kripto.updateSettings',
  description:
    'Kripto fiyatlarının alınıp alınmayacağını, takip edilen varlıkları ve gösterildikleri para birimini kaydeder.',
  input: z.object({
    enabled: z.boolean(),
    watchlist: z
      .array(z.string().trim().toUpperCase().min(1))
      .min(1, 'En az bir varlık seçin.')
      .max(CRYPTO_WATCHLIST_MAX, `En fazla ${CRYPTO_WATCHLIST_MAX} varlık takip edilebilir.`),
    stripCurrency: z.enum(CRYPTO_STRIP_CURRENCIES).optional(),
    version: z.int().min(0),
  }),
  output: cryptoViewSchema,
  permission: 'edit',
  module: 'yonetim',
  audit: true,
  periodExempt: NO_MONTH,
});

export const kriptoContracts = [kriptoLatest, kriptoListe, kriptoRefresh, kriptoUpdateSettings] as const;
