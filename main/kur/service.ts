/*
 * Registers the exchange rate handlers and the daily job that gets the central bank's bulletin.
 * Fetching and storing are separate for a user's refresh: `prepare` asks the network, and the
 * handler then stores the result and emits `fx.updated`. The job leaves both steps to
 * `fx.refreshJob` and only turns its status into a job outcome. Typed rates go into the same table
 * under the source `manuel`, with an audit record.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type FxRate,
  kurLatest,
  kurLatestAll,
  kurList,
  kurManualEntry,
  kurRefresh,
  kurUpdateSettings,
} from '#shared/contracts/kur/kur.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { currencyName } from '#shared/kur/currencies.ts';
import { D } from '#shared/money/decimal.ts';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import type { Db } from '../db/connection.ts';
import {
  type FxRateRow,
  latestFxRates,
  latestFxRatesByKind,
  listFxCurrencies,
  listFxRates,
  upsertFxRates,
} from '../db/stores/kur/fx-rates.ts';
import { type JobOutcome, jobSkipped } from '../jobs/job.ts';
import type { Emit, HandlerContext } from '../router/context.ts';
import { auditRecord } from '../router/guards.ts';
import type { Router } from '../router/router.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { type FxFetchResult, type FxService, newestDate, toFxRate } from './fx-service.ts';

const MINUTES_PER_DAY = 24 * 60;
/** The wait after the central bank couldn't be asked. */
export const FX_RETRY_MINUTES = 30;

export function registerKurService(router: Router, { yonetim: { fx, scheduler }, emit }: ServiceDeps): void {
  scheduler.register({
    id: 'fx.daily',
    title: 'TCMB kur güncellemesi',
    intervalMinutes: MINUTES_PER_DAY,
    runAtStartup: true,
    // Each morning needs the bulletin of the day before, which comes out in the afternoon.
    everyNewDay: true,
    run: () => updateDaily(fx, emit),
  });
  router.handle(kurLatest, () => fx.latest());
  router.handle(kurLatestAll, (_input, { db }) => latestAll(db));
  router.handle(kurList, (input, { db }) => listFxRates(db, input).map(toFxRate));
  router.handle(kurRefresh, (_input, ctx, result: FxFetchResult) => storeRates(fx, ctx, result), {
    // With a date this gets the bulletin for that day, without one the newest. The result reaches
    // the handler above as its third argument.
    prepare: ({ date }) => (date ? fx.fetchDay(date) : fx.fetchRates()),
  });
  router.handle(kurManualEntry, enterRate);
  router.handle(kurUpdateSettings, ({ autoUpdate }, ctx) => {
    // Read before the change, or the audit record would show the new value twice.
    const before = { autoUpdate: fx.autoUpdate() };
    fx.setAutoUpdate(ctx.repo, autoUpdate);
    auditRecord(ctx, { table: 'settings', id: YONETIM_SETTING_KEYS.fx, before, after: { autoUpdate } });
    return fx.latest();
  });
}

async function updateDaily(fx: FxService, emit: Emit): Promise<JobOutcome> {
  // Checked before anything is fetched, so a switched-off update causes no request. A user's own
  // refresh doesn't pass through here and still works.
  if (!fx.autoUpdate()) return jobSkipped('Otomatik kur güncellemesi ayarlardan kapalı.');
  const { status, message, rateDate } = await fx.refreshJob();
  switch (status) {
    case 'guncellendi':
      emit('fx.updated', { rateDate });
      return message;
    case 'cevrimdisi':
    case 'hata':
      // Both failures ask to be run again after 30 minutes instead of waiting for the next day.
      return jobSkipped(message, FX_RETRY_MINUTES);
    case 'kapali':
      // No wait is given, since a closed network is a setting and not a passing failure.
      return jobSkipped(message);
  }
}

/** The newest rates of every currency that has one for foreign exchange, each kind from the best row that has it. */
function latestAll(db: Db) {
  // The lira is the currency that the others are priced in, so it needs no rate.
  const currencies = listFxCurrencies(db).filter((currency) => currency !== 'TRY');
  const rates = latestFxRatesByKind(db, currencies)
    .filter(({ forexSelling, forexBuying }) => forexSelling || forexBuying)
    .map(({ sources, ...rate }) => ({
      ...toFxRate(rate),
      name: currencyName(rate.currency),
      sources: {
        forexSelling: sources.forexSelling?.source,
        forexBuying: sources.forexBuying?.source,
      },
    }));
  // The date is the newest among the rates that passed the filter; a currency left out has no
  // influence on it.
  return { rates, rateDate: newestDate(rates) };
}

function storeRates(fx: FxService, ctx: HandlerContext, result: FxFetchResult) {
  const { status, message, rateDate } = result;
  // Runs before `fx.latest()` below, which would otherwise answer with the rates from before the
  // refresh.
  const count = fx.store(ctx.repo, result);
  if (status === 'guncellendi') ctx.emit('fx.updated', { rateDate });
  return { status, message, rateDate, count, latest: fx.latest() };
}

/** What a user typed for the currency on that day. */
const manualRate = (db: Db, currency: string, date: string): FxRateRow | undefined =>
  latestFxRates(db, [currency], date).find((row) => row.rateDate === date && row.source === 'manuel');

/**
 * Stores a typed rate and returns the row as saved. All checks come before the write, so a refused
 * entry changes nothing.
 */
function enterRate(
  { rateDate, currency, unit, forexSelling, forexBuying, buying }: InputOf<typeof kurManualEntry>,
  ctx: HandlerContext,
): FxRate {
  const { db, now } = ctx;
  // ISO dates sort as text in the order of time, so a plain comparison is enough. Today is
  // allowed.
  if (rateDate > localDateIso(ctx.nowDate)) throw fieldError('rateDate', 'Gelecek tarihli kur girilemez.');
  // Compared as decimals, because as text "9" would come after "41". Equal rates pass, and without
  // a buying rate there is nothing to compare.
  if (forexBuying && D(forexSelling).lt(forexBuying))
    throw fieldError(
      'forexSelling',
      'Satış kuru alış kurundan düşük olamaz; ondalık virgülünü kontrol edin.',
    );
  // Must be read before the upsert, which replaces the typed row of that day; it becomes the
  // `before` of the audit record.
  const earlier = manualRate(db, currency, rateDate);
  // `selling` can't be typed, so it's written as null.
  const quotes = { buying, selling: null, forexBuying, forexSelling };
  upsertFxRates(db, [{ rateDate, currency, unit, ...quotes, source: 'manuel' }], now);
  // Read back for the row's id and for its values as stored.
  const saved = manualRate(db, currency, rateDate);
  if (!saved) throw new ZvError('IC_HATA', 'Elle girilen kur kaydedilemedi.');
  auditRecord(ctx, {
    table: 'fx_rates',
    id: saved.id,
    before: earlier && toFxRate(earlier),
    after: toFxRate(saved),
  });
  ctx.emit('fx.updated', { rateDate, source: 'manuel' });
  return toFxRate(saved);
}
