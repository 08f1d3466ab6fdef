// The filters of the bank lists. They live in the address, so that a link opens a list already narrowed.
import { labelOptions } from '#kit/form/label-options.ts';
import type { FilterDefinition } from '#kit/page/filter-bar.tsx';
import { useUrlFilters } from '#renderer/app/context/url-filters.ts';
import type { Bank } from '#shared/contracts/banka/banks.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { CURRENCY_OPTIONS } from './lookups.ts';
import { useBankaScope } from './scope.ts';

/**
 * Translates the address keys into the names used in code. The keys must stay equal to those of
 * the filter definitions below, or a control would write a value that nothing here reads.
 */
export function useListFilters() {
  const [raw, setFilters] = useUrlFilters();
  // Anything but a non-empty string counts as no filter. It is also handed out, for keys that
  // belong to one list, such as `yil`.
  const text = (key: string) => (typeof raw[key] === 'string' && raw[key]) || undefined;
  const values = {
    search: text('ara') ?? '',
    bankId: text('banka'),
    currency: text('para'),
    status: text('durum'),
    type: text('tur'),
    companyId: text('sirket'),
    showArchived: raw.arsiv === true,
    text,
    raw,
  };
  return [values, setFilters] as const;
}

/** What a list is asked for: the top bar's company, else the filter's, and the other filters. */
export function useListInput<Status extends string>(statuses: readonly Status[]) {
  const [{ bankId, currency, status, companyId, showArchived }] = useListFilters();
  // A status from the address is passed on if this list knows it; otherwise it becomes undefined,
  // so a hand-written `durum=xyz` does not narrow the request.
  return {
    companyId: useBankaScope().companyId ?? companyId,
    bankId,
    currency,
    status: statuses.find((known) => known === status),
    includeArchived: showArchived,
  };
}

/**
 * Both sides are folded in the same way before they are compared. The texts are joined by a space,
 * so "Merkez Kadıköy" is found across the neighbours "Merkez" and "Kadıköy"; numbers and nulls are
 * skipped.
 */
export const matchesSearch = (search: string, texts: readonly unknown[]): boolean =>
  normalizeForSearch(texts.filter((text) => typeof text === 'string').join(' ')).includes(
    normalizeForSearch(search.trim()),
  );

const select = (
  key: string,
  label: string,
  emptyLabel: string,
  options: ReturnType<typeof labelOptions>,
): FilterDefinition => ({
  kind: 'select',
  key,
  label,
  emptyLabel,
  options,
});

export const searchFilter: FilterDefinition = { kind: 'search', key: 'ara', label: 'Ara' };
export const archivedFilter: FilterDefinition = {
  kind: 'toggle',
  key: 'arsiv',
  label: 'Arşivdekileri göster',
};
export const currencyFilter = select('para', 'Para birimi', 'Tüm para birimleri', CURRENCY_OPTIONS);

/**
 * Falls back to the full name as useBankNames does, so a bank reads the same here and in the
 * tables.
 */
export const bankFilter = (banks: readonly Bank[]) =>
  select(
    'banka',
    'Banka',
    'Tüm bankalar',
    banks.map(({ id, shortName, name }) => ({ value: id, label: shortName || name })),
  );

export const statusFilter = (labels: Readonly<Record<string, string>>) =>
  select('durum', 'Durum', 'Tüm durumlar', labelOptions(labels));

/**
 * Option values are strings, so 2024 is held as "2024"; whoever compares it with a number must
 * convert one of them.
 */
export const yearFilter = (years: readonly number[]) =>
  select(
    'yil',
    'Yıl',
    'Tüm yıllar',
    years.map((year) => ({ value: String(year), label: String(year) })),
  );

export const companyFilter = (companies: readonly { id: string; code: string; name: string }[]) =>
  select(
    'sirket',
    'Şirket',
    'Tüm şirketler',
    companies.map((company) => ({ value: company.id, label: companyLabel(company) })),
  );
