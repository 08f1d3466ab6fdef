/*
 * Fetches a list of crypto assets with lira and dollar prices, keeps the last good list as one
 * stored snapshot and adds the followed assets to a price history. Three stored settings carry
 * everything between calls: the user's choices, the state of the latest attempt and the snapshot.
 * `fetchSnapshot` only asks the network and `store` only writes, so the result travels between
 * them as a value; `refreshJob` joins them behind its own conditions. A failed fetch changes the
 * state alone, and so `latest` and `list` go on showing the earlier prices.
 */
import { z } from 'zod';
import {
  type CryptoCoin,
  type CryptoFetchStatus,
  type CryptoView,
  cryptoCoinSchema,
} from '#shared/contracts/kur/kripto.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { teknikAyrinti } from '#shared/errors/user-message.ts';
import { CRYPTO_SOURCE, CRYPTO_STRIP_CURRENCIES, sanitizeWatchlist } from '#shared/kur/kripto.ts';
import { KRIPTO_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { type DatabaseHandle, type Db, withTransaction } from '../../db/connection.ts';
import { type RepoContext, systemContext } from '../../db/history/save.ts';
import { insertCryptoRates, pruneCryptoRates } from '../../db/stores/kur/crypto-rates.ts';
import { getSetting, getSettingRow, putSetting } from '../../db/stores/settings.ts';
import { type JobOutcome, jobSkipped } from '../../jobs/job.ts';
import type { Logger } from '../../runtime/log/logger.ts';
import { NetworkNotAllowedError } from '../../runtime/net/allowlist.ts';
import { ResponseTooLargeError } from '../../runtime/net/exchange.ts';
import type { NetworkClient } from '../../runtime/net/network-client.ts';
import { dollarPricesUrl, MARKETS_URL, parseMarkets, parseSimplePrice } from './coingecko.ts';

const MS_PER_MINUTE = 60_000;
const MS_PER_DAY = 24 * 60 * MS_PER_MINUTE;
/** The wait of the scheduled refresh after the service refused for too many requests. */
export const CRYPTO_RATE_LIMIT_BACKOFF_MINUTES = 15;
/**
 * The age limit of the price history, applied by `store` after a good fetch.
 */
export const CRYPTO_RETENTION_DAYS = 30;

const SWITCHED_OFF = 'Kripto fiyatları ayarlardan kapalı; CoinGecko’ya istek yapılmadı.';
const UNREADABLE = 'CoinGecko yanıtı okunamadı; son kayıtlı kripto fiyatları kullanılıyor.';

/**
 * Each field has its own fallback, so one damaged value doesn't cost the others: an unreadable
 * `enabled` becomes false while the watchlist stays.
 */
const cryptoSettings = z.object({
  enabled: z.boolean().catch(false),
  watchlist: z.array(z.unknown()).catch([]).transform(sanitizeWatchlist),
  stripCurrency: z.enum(CRYPTO_STRIP_CURRENCIES).catch('TRY'),
});
export type CryptoSettings = z.output<typeof cryptoSettings>;

/**
 * No field has a fallback here, so one that doesn't fit makes the whole record unreadable and
 * `state` answers `NEVER_ASKED`.
 */
const cryptoState = z.object({
  lastAttemptAt: z.string().nullable(),
  lastSuccessAt: z.string().nullable(),
  online: z.boolean(),
  lastError: z.string().nullable(),
  /** Until then the scheduled refresh waits. */
  backoffUntil: z.string().nullable(),
});
type CryptoState = z.output<typeof cryptoState>;
/**
 * Serves as the answer before any attempt and as the clean base that a good fetch builds its state
 * on.
 */
const NEVER_ASKED: CryptoState = {
  lastAttemptAt: null,
  lastSuccessAt: null,
  online: false,
  lastError: null,
  backoffUntil: null,
};

/**
 * Read as a whole: a single coin that doesn't fit the schema leaves the program without a
 * snapshot.
 */
const cryptoSnapshot = z.object({
  fetchedAt: z.string(),
  source: z.string(),
  /** The largest market value first. */
  coins: z.array(cryptoCoinSchema),
});
type CryptoSnapshot = z.output<typeof cryptoSnapshot>;

export interface CryptoFetchResult {
  status: CryptoFetchStatus;
  message: string;
  /**
   * Taken before the first request. After a good fetch it is also the time of the snapshot and of
   * the history rows.
   */
  attemptedAt: string;
  /** Empty unless the prices were fetched. */
  coins: CryptoCoin[];
}

/**
 * What the inner steps give back; `fetchSnapshot` adds the time, and an empty list where `coins`
 * is left out.
 */
type Outcome = Pick<CryptoFetchResult, 'status' | 'message'> & { coins?: CryptoCoin[] };

export interface KriptoServiceOptions {
  handle: DatabaseHandle;
  clock(): Date;
  logger: Logger;
  /** A client that follows the network switch as it stands now. */
  network(): NetworkClient;
  /** The program's window has the focus. */
  isFocused(): boolean;
}

/** Fetches the prices of crypto assets, keeps the last good list and the history of the followed ones. */
export class KriptoService {
  readonly #options: KriptoServiceOptions;
  readonly #db: Db;

  constructor(options: KriptoServiceOptions) {
    this.#options = options;
    this.#db = options.handle.db;
  }

  settings(): CryptoSettings {
    const stored = getSetting(this.#db, KRIPTO_SETTING_KEYS.settings);
    // The second parse is for a program where nothing is stored yet: an empty object takes the
    // fallbacks, so prices are off and the strip is in lira.
    return cryptoSettings.safeParse(stored).data ?? cryptoSettings.parse({});
  }

  settingsVersion(): number {
    // 0 stands for settings that were never saved, and it is the version the first save has to
    // name.
    return getSettingRow(this.#db, KRIPTO_SETTING_KEYS.settings)?.version ?? 0;
  }

  state(): CryptoState {
    return cryptoState.safeParse(getSetting(this.#db, KRIPTO_SETTING_KEYS.state)).data ?? NEVER_ASKED;
  }

  snapshot(): CryptoSnapshot | undefined {
    return cryptoSnapshot.safeParse(getSetting(this.#db, KRIPTO_SETTING_KEYS.snapshot)).data;
  }

  /** The followed assets; of several with one symbol the largest. */
  watchlistCoins(): { coins: CryptoCoin[]; missingSymbols: string[] } {
    const snapshot = this.snapshot();
    // Before the first good fetch nobody can tell which symbols are missing, so none is reported.
    if (!snapshot) return { coins: [], missingSymbols: [] };
    const { watchlist } = this.settings();
    // The result follows the order of the watchlist. `find` stops at the first coin with the
    // symbol, which is the largest because the snapshot is sorted so; the empty array drops a
    // symbol without a coin.
    const coins = watchlist.flatMap((symbol) => snapshot.coins.find((coin) => coin.symbol === symbol) ?? []);
    const found = new Set(coins.map(({ symbol }) => symbol));
    return { coins, missingSymbols: watchlist.filter((symbol) => !found.has(symbol)) };
  }

  latest(): CryptoView {
    // Without a snapshot the defaults apply, and the null time also empties the quotes below.
    const { fetchedAt = null, source = CRYPTO_SOURCE } = this.snapshot() ?? {};
    const { coins, missingSymbols } = this.watchlistCoins();
    const { lastAttemptAt, online, lastError } = this.state();
    return {
      ...this.settings(),
      networkEnabled: this.#options.network().enabled,
      settingsVersion: this.settingsVersion(),
      quotes: fetchedAt ? coins.map((coin) => ({ ...coin, fetchedAt, source })) : [],
      missingSymbols,
      fetchedAt,
      lastAttemptAt,
      online,
      lastError,
      source,
    };
  }

  list() {
    // Gives the whole snapshot, followed or not, and also while prices are switched off.
    const { fetchedAt = null, source = CRYPTO_SOURCE, coins = [] } = this.snapshot() ?? {};
    return { enabled: this.settings().enabled, fetchedAt, source, coins };
  }

  async fetchSnapshot(): Promise<CryptoFetchResult> {
    const attemptedAt = this.#options.clock().toISOString();
    // The order of the spread matters: the empty list comes first, so that the coins of a good
    // outcome replace it.
    return { coins: [], ...(await this.#fetch()), attemptedAt };
  }

  async #fetch(): Promise<Outcome> {
    const network = this.#options.network();
    // The user's own switch is looked at before the network's, so with both off the message names
    // the setting.
    if (!this.settings().enabled) return { status: 'ayar_kapali', message: SWITCHED_OFF };
    if (!network.enabled)
      return {
        status: 'kapali',
        message: 'Dış bağlantı bu oturumda kapalı; son kayıtlı kripto fiyatları kullanılıyor.',
      };
    try {
      // `await` is needed here: a bare return would let a rejected request pass by the `catch`.
      return await this.#fetchPrices(network);
    } catch (error) {
      return this.#raised(error);
    }
  }

  /**
   * Two requests in sequence, because the address of the second is built from the ids in the first
   * answer. They count as one: when the dollar prices fail, the lira list is dropped as well and
   * the old snapshot stays complete.
   */
  async #fetchPrices(network: NetworkClient): Promise<Outcome> {
    const { logger } = this.#options;
    const list = await network.getText(MARKETS_URL);
    if (!list.ok) return this.#refused(list.status);
    const markets = parseMarkets(list.text);
    // Null stands for unreadable text and also for a list in which no entry was usable.
    if (!markets) {
      logger.warn('CoinGecko coins/markets yanıtı okunamadı.');
      return { status: 'hata', message: UNREADABLE };
    }
    const prices = await network.getText(dollarPricesUrl(markets.coins));
    if (!prices.ok) return this.#refused(prices.status);
    const dollars = parseSimplePrice(prices.text);
    if (!dollars) {
      logger.warn('CoinGecko simple/price yanıtı okunamadı.');
      return { status: 'hata', message: UNREADABLE };
    }
    // Counts repeated ids too: five entries with one repeated and one priced at 0 give three coins
    // and two dropped.
    if (markets.dropped)
      logger.info('Fiyatı veya alanı eksik kripto varlıklar listeye alınmadı.', markets.dropped);
    // A coin without a dollar price stays in the list with its lira price and null.
    const coins = markets.coins.map((coin) => ({ ...coin, priceUsd: dollars.get(coin.coinId) ?? null }));
    return {
      status: 'guncellendi',
      message: `Kripto fiyatları güncellendi (${coins.length} varlık, kaynak CoinGecko).`,
      coins,
    };
  }

  /** An answer with an error status. */
  #refused(status: number): Outcome {
    const { logger } = this.#options;
    // Only this status becomes `sinir`, which `store` turns into a wait; other error statuses let
    // the next scheduled run try again.
    if (status === 429) {
      logger.warn('CoinGecko istek sınırına ulaşıldı (429).');
      return {
        status: 'sinir',
        message: `CoinGecko istek sınırına ulaşıldı; otomatik yenileme ${CRYPTO_RATE_LIMIT_BACKOFF_MINUTES} dakika sonra yeniden denenecek, son kayıtlı fiyatlar kullanılıyor.`,
      };
    }
    logger.warn('CoinGecko yanıtı alınamadı.', status);
    return {
      status: 'hata',
      message: `CoinGecko yanıtı alınamadı (yanıt ${status}); son kayıtlı kripto fiyatları kullanılıyor.`,
    };
  }

  /** No usable answer at all. */
  #raised(error: unknown): Outcome {
    const { logger } = this.#options;
    // Goes to the log only; the messages for the user are fixed texts.
    const detail = teknikAyrinti(error);
    if (error instanceof NetworkNotAllowedError) {
      logger.error('İzin listesi dışı kripto fiyatı adresi.', detail);
      return {
        status: 'hata',
        message: 'CoinGecko adresi izin listesinde olmadığı için bağlantı kurulmadı.',
      };
    }
    if (error instanceof ResponseTooLargeError) {
      logger.warn('CoinGecko yanıtı boyut sınırını aştı.', detail);
      return {
        status: 'hata',
        message:
          'CoinGecko yanıtı beklenenden büyük olduğu için kullanılmadı; son kayıtlı fiyatlar korunuyor.',
      };
    }
    // What is left counts as no connection, and this is the one status for which `store` notes the
    // service as offline.
    logger.warn('CoinGecko’ya ulaşılamadı.', detail);
    return {
      status: 'cevrimdisi',
      message: 'CoinGecko’ya ulaşılamadı; son kayıtlı kripto fiyatları kullanılıyor.',
    };
  }

  /** Keeps what was fetched, or notes why nothing was; gives the number of prices added to the history. */
  store(repo: RepoContext, { status, message, attemptedAt, coins }: CryptoFetchResult): number {
    // No request was made, so the state keeps what the last real attempt left, its error and its
    // wait included.
    if (status === 'ayar_kapali' || status === 'kapali') return 0;
    // Starts from the old state, so the time of the last success survives. A refusal at 09:00 sets
    // the wait to 09:15, and a later `hata` or `cevrimdisi` leaves that wait as it is.
    if (status !== 'guncellendi') {
      putState(repo, {
        ...this.state(),
        lastAttemptAt: attemptedAt,
        online: status !== 'cevrimdisi',
        lastError: message,
        ...(status === 'sinir' && {
          backoffUntil: later(attemptedAt, CRYPTO_RATE_LIMIT_BACKOFF_MINUTES * MS_PER_MINUTE),
        }),
      });
      return 0;
    }
    const snapshot: CryptoSnapshot = { fetchedAt: attemptedAt, source: CRYPTO_SOURCE, coins };
    putSetting(repo, KRIPTO_SETTING_KEYS.snapshot, snapshot, { history: false });
    // Building on `NEVER_ASKED` clears the last error and ends a wait in one go.
    putState(repo, { ...NEVER_ASKED, lastAttemptAt: attemptedAt, lastSuccessAt: attemptedAt, online: true });
    // Has to come after the snapshot is written: `watchlistCoins` reads the stored one and would
    // otherwise put the previous prices into the history under the new time.
    const followed = this.watchlistCoins().coins.map(({ rank: _, ...coin }) => ({
      ...coin,
      source: CRYPTO_SOURCE,
    }));
    // Counted back from the attempt: one at 2026-02-15 09:00 UTC gives a limit of 2026-01-16
    // 09:00. Failed fetches don't get here, so they remove no history.
    pruneCryptoRates(repo.db, later(attemptedAt, -CRYPTO_RETENTION_DAYS * MS_PER_DAY));
    return insertCryptoRates(repo.db, followed, attemptedAt);
  }

  /** The scheduled refresh: only while somebody may look at the prices. */
  async refreshJob(): Promise<JobOutcome> {
    const { handle, clock, isFocused } = this.#options;
    // These conditions belong to the schedule. `fetchSnapshot` looks at neither the focus nor the
    // wait, so a caller that uses it directly gets an answer at once.
    if (!this.settings().enabled) return jobSkipped(SWITCHED_OFF);
    if (!isFocused())
      return jobSkipped('Program penceresi odakta olmadığı için kripto fiyatları bu çalışmada alınmadı.');
    const { lastAttemptAt, backoffUntil } = this.state();
    // Both sides come from `toISOString`, so comparing them as text compares the times. A wait
    // until 09:15 still holds at 09:14 and is over at 09:15.
    const now = clock().toISOString();
    // An attempt dated in the future was noted while the computer's clock was wrong.
    if (backoffUntil && backoffUntil > now && !(lastAttemptAt && lastAttemptAt > now))
      return jobSkipped(
        'CoinGecko istek sınırı nedeniyle otomatik yenileme bekletiliyor; son kayıtlı fiyatlar kullanılıyor.',
      );
    const result = await this.fetchSnapshot();
    // Failures are stored too, since the wait after a refusal depends on it. The transaction opens
    // only after the requests are done.
    withTransaction(handle, () => this.store(systemContext(handle.db, clock().toISOString()), result));
    // A fetch without prices is reported as a skipped run with its reason, not as an exception.
    return result.status === 'guncellendi' ? result.message : jobSkipped(result.message);
  }

  /**
   * Checks the new symbols against the snapshot, then saves under the version the caller has seen.
   * An unknown symbol throws before anything is written. `version` is taken out of the change, so
   * it isn't stored among the settings.
   */
  updateSettings(
    repo: RepoContext,
    {
      version,
      ...change
    }: Omit<CryptoSettings, 'stripCurrency'> &
      Partial<Pick<CryptoSettings, 'stripCurrency'>> & { version: number },
  ): { before: CryptoSettings; after: CryptoSettings } {
    const before = this.settings();
    const known = this.snapshot()?.coins.map(({ symbol }) => symbol);
    // One that is followed already may have left the list since.
    const added = change.watchlist.filter((symbol) => !before.watchlist.includes(symbol));
    // Without a snapshot there is nothing to check against and any symbol is accepted. With one,
    // going from ETH and BTC to BTC and YOK checks YOK alone.
    const unknown = known ? added.filter((symbol) => !known.includes(symbol)) : [];
    if (unknown.length)
      throw fieldError(
        'watchlist',
        `${unknown.join(', ')} CoinGecko ilk 250 listesinde yok; takip listesine yalnız listedeki varlıklar eklenebilir.`,
      );
    // A caller that leaves the strip currency out keeps the one in use.
    const after = { ...change, stripCurrency: change.stripCurrency ?? before.stripCurrency };
    // A save based on an older version is refused, so two users can't silently overwrite each
    // other.
    putSetting(repo, KRIPTO_SETTING_KEYS.settings, after, { expectedVersion: version });
    return { before, after };
  }
}

/**
 * Each attempt that reached for the network rewrites this record, so it is kept out of the change
 * history.
 */
const putState = (repo: RepoContext, state: CryptoState) =>
  putSetting(repo, KRIPTO_SETTING_KEYS.state, state, { history: false });

/**
 * A negative span goes back in time. The result has the UTC form that the text comparison in
 * `refreshJob` relies on; a time that can't be parsed throws.
 */
const later = (time: string, ms: number): string => new Date(Date.parse(time) + ms).toISOString();
