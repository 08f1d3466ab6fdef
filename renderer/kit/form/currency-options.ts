import { currencyName, FOREIGN_CURRENCIES } from '#shared/kur/currencies.ts';
import { orderedCurrencies } from '#shared/money/currency-order.ts';
import type { Option } from './option-select.tsx';

export const NAMED_CURRENCIES: readonly Option[] = orderedCurrencies(['TRY', ...FOREIGN_CURRENCIES]).map(
  (code) => ({
    value: code,
    label: `${code} · ${currencyName(code)}`,
  }),
);
