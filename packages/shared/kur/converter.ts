/*
 * Converts an entered amount between the lira, foreign currencies and crypto assets, and returns
 * the result with the rates that led to it. convertAmount checks the amount, looks up a leg for
 * each side that is not lira, and computes through the lira in one division. A lookup hands back
 * either a leg or the reason why there is none, so failures on both sides can be reported
 * together. The legs then serve twice: for the arithmetic and, through sourceOf, as the provenance
 * of the figure.
 */
import type { OperationOutput } from '../contracts/registry.ts';
import { type Decimal, ONE } from '../money/decimal.ts';
import { type Figure, figure, missing } from '../money/figure.ts';
import { type SourceRef, src } from '../money/source-ref.ts';
import { readDecimal } from '../text/display.ts';
import { RATE_FIELD_LABEL, type RateField } from './fx-rate.ts';

/** The lira, a currency by its code or a crypto asset by its id; also the value of its option in the pickers. */
export type ConverterAsset = 'TRY' | `fx:${string}` | `crypto:${string}`;
export type FxSide = Extract<RateField, 'forexSelling' | 'forexBuying'>;

export const FX_SIDES: readonly FxSide[] = ['forexSelling', 'forexBuying'];
/**
 * The shared label table covers four rate fields; this type lets callers reach just the two that
 * the converter offers.
 */
export const FX_SIDE_LABELS: Readonly<Record<FxSide, string>> = RATE_FIELD_LABEL;

/** The lira as it is written beside an amount. */
export const TRY_CODE = 'TL';
/** Between two other assets every conversion goes through the lira. */
export const CONVERTER_PIVOT = TRY_CODE;
/** Enough for a trillion lira with its kuruş. */
export const CONVERTER_SIGNIFICANT_DIGITS = 16;

type AllRates = OperationOutput<'kur.latestAll'>;
type AllCoins = OperationOutput<'kripto.liste'>;

export interface ConverterRates {
  fx: readonly Pick<
    AllRates['rates'][number],
    'currency' | 'unit' | 'forexSelling' | 'forexBuying' | 'rateDate' | 'source' | 'sources'
  >[];
  crypto: readonly (Pick<AllCoins['coins'][number], 'coinId' | 'symbol' | 'priceTry'> & {
    fetchedAt: string;
    source: string;
  })[];
}

/**
 * Without a fetch time the coins are dropped, since a leg must be able to say from when its price
 * is; the lookup then reports the price as missing.
 */
export const converterRatesOf = (
  { rates }: AllRates,
  { coins, fetchedAt, source }: AllCoins,
): ConverterRates => ({
  fx: rates,
  crypto: fetchedAt ? coins.map((coin) => ({ ...coin, fetchedAt, source })) : [],
});

/** One rate that a conversion used. */
export interface ConverterLeg {
  /** A currency code, or a symbol in upper case. */
  asset: string;
  kind: 'fx' | 'crypto';
  /** Lira for `unit` units. */
  quote: Decimal;
  unit: Decimal;
  /** Lira for one unit. */
  rate: Decimal;
  source: string;
  side: FxSide | null;
  /** The day of the rate, or the time at which the price was fetched. */
  asOf: string;
}

/**
 * A failure carries a short name for the list of missing inputs and a full sentence for the user.
 */
type Lookup = { ok: true; leg: ConverterLeg } | { ok: false; name: string; reason: string };

/**
 * Zero and negative values count as no rate, which also keeps a zero out of the divisor in
 * convertAmount.
 */
const positive = (text: string | null): Decimal | null => {
  const value = readDecimal(text);
  return value?.greaterThan(0) ? value : null;
};

/**
 * The newest row alone decides: if it lacks the requested side, the lookup fails and does not fall
 * back to an older row or to the other side.
 */
export function lookupFx({ fx }: ConverterRates, currency: string, side: FxSide): Lookup {
  // Dates in yyyy-mm-dd form sort correctly as text. The filter makes a new array, so the sort
  // leaves the caller's rates in their order.
  const [row] = fx
    .filter((rate) => rate.currency === currency)
    .sort((a, b) => b.rateDate.localeCompare(a.rateDate));
  if (!row)
    return {
      ok: false,
      name: `${currency} kuru`,
      reason: `${currency} için TCMB kuru yok; kurları şeritten güncelleyin veya elle kur girin.`,
    };
  const quote = positive(row[side]);
  const unit = positive(row.unit);
  // A unit has to be a whole number above zero: 100 for the yen passes, 1.5 does not.
  if (!quote || !unit?.isInteger()) {
    const name = `${FX_SIDE_LABELS[side]} kuru`;
    return {
      ok: false,
      name: `${currency} ${name}`,
      reason: `${currency} için ${name} yok; diğer kur türünü seçin veya kurları şeritten güncelleyin.`,
    };
  }
  // One side of a row may have its own source, which goes before the source of the whole row.
  const source = row.sources?.[side] ?? row.source;
  const asOf = row.rateDate;
  return {
    ok: true,
    leg: { asset: currency, kind: 'fx', quote, unit, rate: quote.dividedBy(unit), source, side, asOf },
  };
}

/**
 * A coin that is absent and one without a positive price fail alike; the message uses the symbol
 * if the coin is known, else the id.
 */
export function lookupCrypto({ crypto }: ConverterRates, coinId: string): Lookup {
  const coin = crypto.find((entry) => entry.coinId === coinId);
  const asset = coin?.symbol.toUpperCase() ?? coinId;
  const quote = coin && positive(coin.priceTry);
  if (!quote)
    return {
      ok: false,
      name: `${asset} fiyatı`,
      reason: `${asset} için CoinGecko fiyatı yok; kripto fiyatlarını şeritten güncelleyin.`,
    };
  const { source, fetchedAt: asOf } = coin;
  return {
    ok: true,
    leg: { asset, kind: 'crypto', quote, unit: ONE, rate: quote, source, side: null, asOf },
  };
}

/** The reference of a rate in the provenance of a result. */
export function sourceOf({ kind, asset, source, side, asOf, unit, rate }: ConverterLeg): SourceRef {
  const origin = side ? `${source} ${FX_SIDE_LABELS[side]}` : source;
  // The day is the first ten characters of asOf, so 2026-01-15T09:00:00.000Z becomes 2026-01-15,
  // while a currency's date stays as it is.
  return src('kur', [kind, asset, source, asOf].join(':'), `${unit} ${asset} · ${origin} · ${asOf}`, {
    amount: rate,
    date: asOf.slice(0, 'yyyy-mm-dd'.length),
    table: kind === 'fx' ? 'fx_rates' : 'crypto_rates',
  });
}

export interface Conversion {
  /** Decimal text. */
  amount: string;
  from: ConverterAsset;
  to: ConverterAsset;
  rates: ConverterRates;
  /** Holds for both currencies. */
  fxSide?: FxSide;
}

/**
 * Unusable input yields a reason alone; missing rates also yield a figure without a value, whose
 * note explains the gap.
 */
export type ConverterResult =
  | { status: 'ok'; value: Decimal; legs: (ConverterLeg & { from: string; to: string })[]; figure: Figure }
  | { status: 'eksik'; reason: string; missing: string[]; figure: Figure }
  | { status: 'gecersiz'; reason: string };

/** Converts at the newest stored rates; only the result is rounded. */
export function convertAmount({
  amount,
  from,
  to,
  rates,
  fxSide = 'forexSelling',
}: Conversion): ConverterResult {
  const entered = readDecimal(amount);
  if (!entered) return { status: 'gecersiz', reason: 'Tutar sayı olarak okunamadı.' };
  if (entered.lessThanOrEqualTo(0)) return { status: 'gecersiz', reason: 'Tutar sıfırdan büyük olmalıdır.' };
  const unit = to.startsWith('crypto:') ? 'adet' : 'para';
  // This comes before the lookups, so an asset converts into itself even when no rate for it is
  // stored.
  if (from === to) {
    const value = rounded(entered);
    const source = src('girdi', 'tutar', 'Girilen tutar', { amount: value });
    return { status: 'ok', value, legs: [], figure: figure(value, [source], { unit }) };
  }

  // Both sides are looked up before either failure is handled, so the user learns of two missing
  // rates at once, the source first.
  const found = [from, to].map((asset) => lookup(rates, asset, fxSide));
  const failed = found.filter((rate) => !rate.ok);
  if (failed.length) {
    const reason = failed.map((rate) => rate.reason).join(' ');
    const names = failed.map(({ name }) => name);
    const note = `${reason} ${assetCode(rates, from)} → ${assetCode(rates, to)} sonucu hesaplanmadı.`;
    return { status: 'eksik', reason, missing: names, figure: missing(note, [], names, unit) };
  }
  // Past the check above, a null can only mean the lira, which the ONE defaults below turn into a
  // factor without effect.
  const [source, target] = found.map((rate) => (rate.ok ? rate.leg : null));
  // Quotes and units are multiplied out and divided once, because a leg's rate is already a
  // quotient and could bring in an earlier rounding. 1000 yen at 25 lira per 100 gives 1000 × 25 /
  // 100 = 250.
  const numerator = entered.times(source?.quote ?? ONE).times(target?.unit ?? ONE);
  const denominator = (source?.unit ?? ONE).times(target?.quote ?? ONE);
  const value = rounded(numerator.dividedBy(denominator));
  // Each leg has the lira at one end, so two foreign assets give two legs, a lira conversion gives
  // one, and the order follows the path of the money.
  const legs = [
    ...(source ? [{ ...source, from: source.asset, to: CONVERTER_PIVOT }] : []),
    ...(target ? [{ ...target, from: CONVERTER_PIVOT, to: target.asset }] : []),
  ];
  return { status: 'ok', value, legs, figure: figure(value, legs.map(sourceOf), { unit }) };
}

/**
 * Significant digits, not decimal places, so that a tiny amount of a coin keeps its precision:
 * 0.0010481925 stays whole.
 */
const rounded = (value: Decimal): Decimal => value.toSignificantDigits(CONVERTER_SIGNIFICANT_DIGITS);

/** The lira has no rate. */
function lookup(
  rates: ConverterRates,
  asset: ConverterAsset,
  side: FxSide,
): Lookup | { ok: true; leg: null } {
  const [kind, id = ''] = asset.split(':');
  if (kind === 'TRY') return { ok: true, leg: null };
  return kind === 'fx' ? lookupFx(rates, id, side) : lookupCrypto(rates, id);
}

/** What is written beside an amount of the asset. */
function assetCode({ crypto }: ConverterRates, asset: ConverterAsset): string {
  // Has to work without a rate, since it writes the note of a conversion that failed.
  const [kind, id = ''] = asset.split(':');
  if (kind === 'TRY') return TRY_CODE;
  return kind === 'fx' ? id : (crypto.find(({ coinId }) => coinId === id)?.symbol ?? id);
}

/**
 * Checks the form alone: fx:SEK passes even if no rate for it is stored, and the lookup reports
 * that later.
 */
export const isConverterAsset = (value: unknown): value is ConverterAsset =>
  typeof value === 'string' && /^(TRY|fx:[A-Z]{3}|crypto:.+)$/.test(value);
