/*
 * Defines the filters of the cash screens and reads their current values from the address. A
 * select with a default drops that default from its options and uses its label for the empty
 * choice, so the reader has to put the same default back when the key is absent. The hook returns
 * both the values for requests and a function that draws the bar over them.
 */
import { todayLocal } from '#kit/fields/today.ts';
import { NAMED_CURRENCIES } from '#kit/form/currency-options.ts';
import type { Option } from '#kit/form/option-select.tsx';
import { FilterBar, type FilterDefinition } from '#kit/page/filter-bar.tsx';
import { useNakitLookups } from '#kit/session/nakit-scope.ts';
import { addMonths, monthOf, monthRange } from '#shared/dates/months.ts';
import { MONTH_SPANS } from '#shared/nakit/texts.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';

/**
 * In 2025-03 the range runs from 2024-03 to 2027-03.
 */
const MONTHS_BACK = 12;
const MONTHS_AHEAD = 24;

export const selectFilter = (
  key: string,
  label: string,
  emptyLabel: string,
  options: readonly Option[],
): FilterDefinition => ({
  kind: 'select',
  key,
  label,
  emptyLabel,
  options,
});

/** A choice whose default is what the address leaves out. */
export const defaultedFilter = (
  key: string,
  label: string,
  options: readonly Option[],
  fallback: string,
): FilterDefinition =>
  selectFilter(
    key,
    label,
    options.find(({ value }) => value === fallback)?.label ?? label,
    options.filter(({ value }) => value !== fallback),
  );

export const CURRENCY_FILTER = selectFilter('para', 'Para birimi', 'Tüm para birimleri', NAMED_CURRENCIES);
/**
 * The default of 6 is repeated in useCashFilters, where the missing key is turned into a number;
 * change both together.
 */
export const SPAN_FILTER = defaultedFilter('sure', 'Süre', MONTH_SPANS, '6');
export const ARCHIVE_FILTER: FilterDefinition = {
  kind: 'toggle',
  key: 'arsiv',
  label: 'Arşivdekileri göster',
};

/**
 * Built on call, not once at load, so the default follows the current month.
 */
export function monthFilter(label: string): FilterDefinition {
  const current = monthOf(todayLocal());
  const months = monthRange(addMonths(current, -MONTHS_BACK), addMonths(current, MONTHS_AHEAD));
  return defaultedFilter(
    'ay',
    label,
    months.map((value) => ({ value, label: formatMonth(value) })),
    current,
  );
}

/** The filters of a cash screen, as its address holds them. */
export function useCashFilters() {
  const [values, onChange] = useUrlFilters();
  const { bankOptions } = useNakitLookups();
  const text = (key: string) => {
    const value = values[key];
    // An empty text or a toggle's boolean counts as not chosen.
    return (typeof value === 'string' && value) || undefined;
  };
  const bankId = text('banka');
  return {
    text,
    isOn: (key: string) => values[key] === true,
    bankId,
    currency: text('para'),
    month: text('ay'),
    months: Number(text('sure') ?? 6),
    bankFilter: selectFilter('banka', 'Banka', 'Tüm bankalar', bankOptions(bankId)),
    // Takes the filters to draw, since screens differ in which ones they offer.
    bar: (...filters: FilterDefinition[]) => <FilterBar {...{ filters, values, onChange }} />,
  };
}
