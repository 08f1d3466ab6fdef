/*
 * Reads exchange rate bulletins of the central bank, turns them into rows and keeps them with a
 * note of the latest attempt. Fetching and storing are separate steps: `fetchRates` and `fetchDay`
 * go to the network and write nothing, and `store` writes their result through the context it is
 * given. `refreshJob` joins the two for runs without a user. A failed request becomes a status and
 * a message in the result instead of an exception, so it can be stored and shown like a success.
 * `latest` answers from the database alone.
 */
import { z } from 'zod';
import {
  FX_FETCH_STATUSES,
  type FxFetchStatus,
  type FxRate,
  type FxSummary,
} from '#shared/contracts/kur/kur.ts';
import { lastWorkingDay } from '#shared/dates/due-day.ts';
import { addDays, localDateIso, previousBusinessDay } from '#shared/dates/iso-date.ts';
import { kullaniciIletisi, teknikAyrinti } from '#shared/errors/user-message.ts';
import { FX_STRIP_CURRENCIES } from '#shared/kur/currencies.ts';
import {
  parseTcmbXml,
  TCMB_CURRENT_URL,
  type TcmbBulletin,
  tcmbArchiveCandidates,
  tcmbToFxRateRows,
} from '#shared/kur/tcmb-bulletin.ts';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { type DatabaseHandle, withTransaction } from '../db/connection.ts';
import { type RepoContext, systemContext } from '../db/history/save.ts';
import {
  type FxRateInput,
  type FxRateRow,
  latestFxRatesByKind,
  listFxRates,
  upsertFxRates,
} from '../db/stores/kur/fx-rates.ts';
import { getSetting, putSetting } from '../db/stores/settings.ts';
import type { Logger } from '../runtime/log/logger.ts';
import { NetworkNotAllowedError } from '../runtime/net/allowlist.ts';
import { ResponseTooLargeError } from '../runtime/net/exchange.ts';
import type { NetworkClient } from '../runtime/net/network-client.ts';

const fxSettings = z.object({ autoUpdate: z.boolean() });

/** The latest attempt to reach the central bank. */
const fxState = z.object({ attemptedAt: z.string(), status: z.enum(FX_FETCH_STATUSES) });

export interface FxFetchResult {
  status: FxFetchStatus;
  message: string;
  /** The day of the newest bulletin that was read. */
  rateDate: string | null;
  /**
   * Empty when no bulletin was read; `store` then still notes the attempt.
   */
  rows: FxRateInput[];
}

/**
 * The two failures steer the searches below: after `hata` the next candidate is tried, after
 * `cevrimdisi` the search ends.
 */
type Reading = ({ ok: true } & TcmbBulletin) | { ok: false; status: 'cevrimdisi' | 'hata'; message: string };

/** A stored row as operations answer it. */
export const toFxRate = ({ id: _, source, ...rate }: FxRateRow): FxRate => ({
  ...rate,
  source: source === 'manuel' ? 'manuel' : 'TCMB',
});

export interface FxServiceOptions {
  handle: DatabaseHandle;
  clock(): Date;
  logger: Logger;
  /** A client that follows the network switch as it stands now. */
  network(): NetworkClient;
}

/** Fetches the central bank's rates, keeps them and sums them up. */
export class FxService {
  readonly #options: FxServiceOptions;

  constructor(options: FxServiceOptions) {
    this.#options = options;
  }

  /** Reads the newest bulletin, and the one before it when it isn't stored yet. */
  async fetchRates(): Promise<FxFetchResult> {
    const { network, clock } = this.#options;
    // Checked before the first request, so a closed network costs no waiting and isn't mistaken
    // for a failed connection.
    if (!network().enabled)
      return without('kapali', 'Dış bağlantı bu oturumda kapalı; son kayıtlı kurlar kullanılıyor.');
    const current = await this.#read(TCMB_CURRENT_URL);
    // Without a connection the archive can't be reached either. After `hata` it is still worth
    // asking, because only the current bulletin may be unreadable.
    if (!current.ok && current.status === 'cevrimdisi') return without(current.status, current.message);
    // Calculations take the rate of the previous business day, and the newest bulletin may be today's.
    const earlier = await this.#bulletinBefore(current.ok ? current.rateDate : localDateIso(clock()));
    // A missing earlier bulletin doesn't spoil the success: it is null also when that day is
    // stored already.
    if (current.ok)
      return fetched(
        `TCMB kurları güncellendi (${formatDateTR(current.rateDate)} tarihli bülten).`,
        earlier ? [current, earlier] : [current],
      );
    // Nothing new came in, either because the archive gave nothing or because its nearest bulletin
    // is stored already, so the failure of the current bulletin is what gets reported.
    if (!earlier) return without(current.status, current.message);
    const day = formatDateTR(earlier.rateDate);
    // Counts as updated although the current bulletin failed, since there are new rows to store.
    return fetched(`TCMB’nin güncel bülteni okunamadı; ${day} tarihli bülten alındı.`, [earlier]);
  }

  /** Reads the bulletin that holds on a day: its own, or the last one before it. */
  async fetchDay(date: string): Promise<FxFetchResult> {
    const { network, clock } = this.#options;
    if (!network().enabled)
      return without('kapali', 'Dış bağlantı bu oturumda kapalı; son kayıtlı kurlar kullanılıyor.');
    const today = localDateIso(clock());
    let failed: FxFetchResult | undefined;
    // The candidates lie before the day they are asked for, so one day is added to include the day
    // itself. Future days are cut to today: with today 2026-01-15, a request for 2026-01-20
    // searches before 2026-01-16. ISO dates compare correctly as text.
    for (const candidate of tcmbArchiveCandidates(addDays(date < today ? date : today, 1))) {
      const reading = await this.#read(candidate.url, candidate.date);
      if (reading.ok)
        return fetched(`${formatDateTR(reading.rateDate)} tarihli TCMB bülteni alındı.`, [reading]);
      // Keeps the first failure, which belongs to the candidate nearest to the day; later ones
      // don't replace it.
      failed ??= without(reading.status, reading.message);
      if (reading.status === 'cevrimdisi') return failed;
    }
    // The fallback text is for a search that had no candidate at all.
    return failed ?? without('hata', 'Bu gün için TCMB bülteni bulunamadı.');
  }

  /** The nearest archived bulletin before the day; none when the nearest is stored already. */
  async #bulletinBefore(date: string): Promise<TcmbBulletin | null> {
    for (const candidate of tcmbArchiveCandidates(date)) {
      // Asked before the request, so a stored bulletin costs no traffic and ends the search:
      // anything further back is older than what is needed.
      if (this.#hasBulletin(candidate.date)) return null;
      const reading = await this.#read(candidate.url, candidate.date);
      if (reading.ok) return reading;
      // After `hata` the loop goes on to the next candidate, which covers a day without a readable
      // bulletin.
      if (reading.status === 'cevrimdisi') return null;
    }
    return null;
  }

  #hasBulletin(date: string): boolean {
    const rates = listFxRates(this.#options.handle.db, { from: date, to: date });
    // A rate typed by a user for that day doesn't count, otherwise it would keep the bulletin from
    // being fetched.
    return rates.some(({ source }) => source === 'TCMB');
  }

  /**
   * Turns each outcome, also a thrown error, into a `Reading`, so the callers need no error
   * handling of their own. Archive readings hand the parser the day they expect; the current
   * bulletin has none to compare.
   */
  async #read(url: string, expectedDate?: string): Promise<Reading> {
    const { network, logger } = this.#options;
    try {
      const { ok, status, text } = await network().getText(url);
      if (!ok)
        return {
          ok,
          status: 'hata',
          message: `TCMB yanıtı alınamadı (yanıt ${status}); son kayıtlı kurlar kullanılıyor.`,
        };
      const reading = parseTcmbXml(text, expectedDate);
      return reading.ok ? reading : { ok: false, status: 'hata', message: reading.error };
    } catch (error) {
      logger.warn('TCMB kur bülteni alınamadı.', teknikAyrinti(error));
      // These two errors don't mean that the connection is down, so they become `hata` and keep
      // their own message. Anything else that is thrown counts as being offline, which ends a
      // search.
      const answered = error instanceof NetworkNotAllowedError || error instanceof ResponseTooLargeError;
      return {
        ok: false,
        status: answered ? 'hata' : 'cevrimdisi',
        message: answered
          ? kullaniciIletisi(error, '')
          : 'TCMB’ye ulaşılamadı; son kayıtlı kurlar kullanılıyor.',
      };
    }
  }

  /** Keeps what was fetched and notes the attempt; gives the number of rates written. */
  store(repo: RepoContext, { status, rows }: FxFetchResult): number {
    // The time is that of the store, not of the request. Failed attempts are noted as well,
    // because `latest` derives `online` from this status.
    const state: z.infer<typeof fxState> = { attemptedAt: repo.now, status };
    putSetting(repo, YONETIM_SETTING_KEYS.fxState, state, { history: false });
    return upsertFxRates(repo.db, rows, repo.now);
  }

  /** Fetches and stores as the program itself. */
  async refreshJob(): Promise<FxFetchResult> {
    // The requests finish before the transaction opens, so the database isn't held while the
    // network is slow.
    const result = await this.fetchRates();
    const { handle, clock } = this.#options;
    withTransaction(handle, () => this.store(systemContext(handle.db, clock().toISOString()), result));
    return result;
  }

  latest(): FxSummary {
    const { handle, clock } = this.#options;
    const rates = latestFxRatesByKind(handle.db, FX_STRIP_CURRENCIES).map(({ sources: _, ...rate }) =>
      toFxRate(rate),
    );
    const rateDate = newestDate(rates);
    // The oldest day a rate may carry and still be current. If this is 2026-01-14, a single rate
    // of 2026-01-13 makes the summary stale, while one of 2026-01-14 doesn't. With no rates at all
    // nothing is stale.
    const lastDay = lastWorkingDay(previousBusinessDay(localDateIso(clock())));
    // A missing or unreadable note gives undefined, and the summary then says offline. `hata`
    // counts as online.
    const state = fxState.safeParse(getSetting(handle.db, YONETIM_SETTING_KEYS.fxState)).data;
    return {
      rates,
      rateDate,
      // A rate that a user typed for one currency makes the others no newer.
      stale: rates.some((rate) => rate.rateDate < lastDay),
      online: state?.status === 'guncellendi' || state?.status === 'hata',
      autoUpdate: this.autoUpdate(),
    };
  }

  autoUpdate(): boolean {
    const stored = getSetting(this.#options.handle.db, YONETIM_SETTING_KEYS.fx);
    // Updating is on until a user switches it off; a stored value of the wrong shape counts as
    // unset.
    return fxSettings.safeParse(stored).data?.autoUpdate ?? true;
  }

  setAutoUpdate(repo: RepoContext, autoUpdate: boolean): void {
    putSetting(repo, YONETIM_SETTING_KEYS.fx, { autoUpdate });
  }
}

/**
 * The shared form of a result without rates: nothing for `store` to write but the attempt.
 */
const without = (status: FxFetchStatus, message: string): FxFetchResult => ({
  status,
  message,
  rateDate: null,
  rows: [],
});

/** The newest bulletin comes first. */
const fetched = (message: string, bulletins: readonly TcmbBulletin[]): FxFetchResult => ({
  status: 'guncellendi',
  message,
  rateDate: newestDate(bulletins),
  rows: bulletins.flatMap(tcmbToFxRateRows),
});

/**
 * Sorting as text gives the order of time because the dates are in ISO form. `map` makes a new
 * array, so the caller's list keeps its order; an empty list gives null.
 */
export const newestDate = (dated: readonly { rateDate: string }[]): string | null =>
  dated
    .map(({ rateDate }) => rateDate)
    .sort()
    .at(-1) ?? null;
