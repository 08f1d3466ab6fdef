/*
 * Declares the contracts for currency rates: reading the newest ones, listing stored ones,
 * fetching the central bank's bulletin, typing a rate by hand and switching the daily fetch.
 * Stored rates leave as decimal text, and typed ones pass through a shared reader before they are
 * accepted. The refresh and the settings return the same summary that the top bar reads, so it can
 * be renewed without a second call.
 */
import { z } from 'zod';
import { FX_SOURCES } from '../../kur/fx-rate.ts';
import { EXCHANGE_RATE_HINT, readExchangeRate } from '../../text/exchange-rate.ts';
import { defineProcedure } from '../define.ts';
import { currencySchema, isoDateSchema, orNone } from '../fields.ts';

/**
 * A rate means little without its unit: 25 quoted for a unit of "100" is 0.25 for one. The four
 * prices are nullable because a source may not give each kind.
 */
const fxRateSchema = z.object({
  rateDate: z.string(),
  currency: z.string(),
  /** The number of currency units for which the rates are quoted: "1" or "100". */
  unit: z.string(),
  buying: z.string().nullable(),
  selling: z.string().nullable(),
  forexBuying: z.string().nullable(),
  forexSelling: z.string().nullable(),
  source: z.enum(FX_SOURCES),
  fetchedAt: z.string(),
});
/** A stored rate. */
export type FxRate = z.output<typeof fxRateSchema>;

const fxSummarySchema = z.object({
  /** The newest rate of each currency that the top bar tells. */
  rates: z.array(fxRateSchema),
  rateDate: z.string().nullable(),
  /** One of them is older than the previous business day. */
  stale: z.boolean(),
  /** The central bank answered when it was last asked. */
  online: z.boolean(),
  autoUpdate: z.boolean(),
});
export type FxSummary = z.output<typeof fxSummarySchema>;

/**
 * There is no status for "nothing new" here, so callers should read count and message as well.
 */
export const FX_FETCH_STATUSES = ['guncellendi', 'cevrimdisi', 'hata', 'kapali'] as const;
export type FxFetchStatus = (typeof FX_FETCH_STATUSES)[number];

/**
 * Turns typed text into the value that readExchangeRate gives. An unreadable text adds the hint as
 * the field's error; z.NEVER then satisfies the return type without widening it, and the parse
 * fails because of the issue.
 */
const typedRate = z.string().transform((text, ctx) => {
  const rate = readExchangeRate(text);
  if (rate) return rate;
  ctx.addIssue(EXCHANGE_RATE_HINT);
  return z.NEVER;
});

/**
 * The reason given as periodExempt by the three procedures that write: rates belong to no single
 * company's period.
 */
const NO_MONTH = 'Kurlar bütün şirketlerin ortak kaydıdır; bir dönemin muhasebe kaydını değiştirmez.';

export const kurLatest = defineProcedure({
  name: 'kur.latest',
  description:
    'Üst çubuktaki kurları, tarihlerini ve güncel olup olmadıklarını verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: fxSummarySchema,
  permission: 'read',
});

/**
 * sources is optional and partial, so both the object and either of its keys may be absent; fall
 * back on the row's own source then.
 */
export const kurLatestAll = defineProcedure({
  name: 'kur.latestAll',
  description: 'Kuru bilinen her para biriminin en yeni kurunu adıyla verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({
    rates: z.array(
      fxRateSchema.extend({
        name: z.string(),
        /** Whence each kind of rate came: what a user typed may lack some that the bulletin has. */
        sources: z
          .object({ forexSelling: z.enum(FX_SOURCES), forexBuying: z.enum(FX_SOURCES) })
          .partial()
          .optional(),
      }),
    ),
    rateDate: z.string().nullable(),
  }),
  permission: 'read',
});

/**
 * The filters are independent, and the schema doesn't compare from with to: a reversed range
 * parses. limit must be at least 1 and has no upper bound here.
 */
export const kurList = defineProcedure({
  name: 'kur.list',
  description: 'Kayıtlı kurları en yenisinden başlayarak listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({
    currency: currencySchema.optional(),
    from: isoDateSchema.optional(),
    to: isoDateSchema.optional(),
    limit: z.int().min(1).optional(),
  }),
  output: z.array(fxRateSchema),
  permission: 'read',
});

/**
 * With a date, the bulletin in force on that day is fetched, so the returned rateDate may be
 * earlier than the date asked for, as after a weekend. count is 0 when nothing was written.
 */
export const kurRefresh = defineProcedure({
  name: 'kur.refresh',
  description:
    'TCMB’nin güncel kur bültenini, gün verilirse o gün geçerli olan bülteni alıp kaydeder. Bülten alınamazsa kayıtlı kurlar olduğu gibi kalır.',
  input: z.object({ date: isoDateSchema.optional() }),
  output: z.object({
    status: z.enum(FX_FETCH_STATUSES),
    message: z.string(),
    rateDate: z.string().nullable(),
    /** The number of rates that were written. */
    count: z.int(),
    latest: fxSummarySchema,
  }),
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * forexSelling is the one price that must be given; the other two may be none. unit is typed as a
 * whole number and parses to 1 when left out, while the stored rate returns it as text.
 */
export const kurManualEntry = defineProcedure({
  name: 'kur.manualEntry',
  description:
    'Bir para biriminin bir güne ait kurunu elle kaydeder; o gün için daha önce elle girilen kurun yerine geçer.',
  input: z.object({
    rateDate: isoDateSchema,
    currency: currencySchema,
    unit: z.int().min(1, 'Birim en az 1 olmalıdır.').default(1),
    forexSelling: typedRate,
    forexBuying: orNone(typedRate),
    /** For banknotes. */
    buying: orNone(typedRate),
  }),
  output: fxRateSchema,
  permission: 'edit',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Needs "edit" in the "yonetim" module, since the switch applies to the whole program and not to
 * one company.
 */
export const kurUpdateSettings = defineProcedure({
  name: 'kur.updateSettings',
  description: 'TCMB kurlarının her gün kendiliğinden alınmasını açar ya da kapatır.',
  input: z.object({ autoUpdate: z.boolean() }),
  output: fxSummarySchema,
  permission: 'edit',
  module: 'yonetim',
  audit: true,
  periodExempt: NO_MONTH,
});

export const kurContracts = [
  kurLatest,
  kurLatestAll,
  kurList,
  kurRefresh,
  kurManualEntry,
  kurUpdateSettings,
] as const;
