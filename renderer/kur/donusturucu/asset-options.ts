/*
 * Builds the list of assets to convert between: the lira first, then currencies, then crypto
 * assets. Currencies and coins come from two separate queries and are brought into one option
 * shape, whose value tells the kinds apart.
 */
import type { SearchableOption } from '#kit/fields/aranabilir-secici.tsx';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { type ConverterAsset, TRY_CODE } from '#shared/kur/converter.ts';
import { currencyName, FX_STRIP_CURRENCIES } from '#shared/kur/currencies.ts';
import { compareText } from '#shared/text/folding.ts';

/**
 * The value identifies the asset for the conversion, while code is display text and need not be
 * unique.
 */
export interface AssetOption extends SearchableOption {
  value: ConverterAsset;
  group: 'try' | 'fx' | 'crypto';
  /** What stands beside an amount. */
  code: string;
}

export const ASSET_GROUPS = [
  { value: 'try', label: 'Türk lirası' },
  { value: 'fx', label: 'Para birimleri' },
  { value: 'crypto', label: 'Kripto varlıklar' },
] as const;

/** The currencies of the top bar stand first. */
function place(currency: string): number {
  // A currency outside the bar gets the list's length, one more than the last index, so it sorts
  // behind those in the bar.
  const index = FX_STRIP_CURRENCIES.indexOf(currency);
  return index < 0 ? FX_STRIP_CURRENCIES.length : index;
}

export function buildAssetOptions(
  { rates }: OperationOutput<'kur.latestAll'>,
  { coins }: Pick<OperationOutput<'kripto.liste'>, 'coins'>,
): AssetOption[] {
  // toSorted leaves the query's own array untouched. Currencies with equal places, such as two
  // outside the bar, give 0 and are then ordered by name.
  const currencies = rates.toSorted(
    (a, b) => place(a.currency) - place(b.currency) || compareText(a.name, b.name),
  );
  // The prefixes keep a currency and a coin with the same id apart. Where a currency's name is
  // just its code, the label doesn't repeat it in brackets.
  return [
    { value: 'TRY', group: 'try', label: `${currencyName('TRY')} (${TRY_CODE})`, code: TRY_CODE },
    ...currencies.map(
      ({ currency, name }): AssetOption => ({
        value: `fx:${currency}`,
        group: 'fx',
        label: name === currency ? currency : `${name} (${currency})`,
        code: currency,
      }),
    ),
    ...coins.map(
      ({ coinId, symbol, name }): AssetOption => ({
        value: `crypto:${coinId}`,
        group: 'crypto',
        label: `${name} (${symbol})`,
        code: symbol,
      }),
    ),
  ];
}
