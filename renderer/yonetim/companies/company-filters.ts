/*
 * Defines the filters of the company list and applies them to companies already loaded. A company
 * stays only if it passes all three selects and the text search; the order of the list is kept,
 * and the given array isn't changed.
 */
import type { FilterDefinition, FilterValues } from '#kit/page/filter-bar.tsx';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { BOOK_TYPE_CODES, BOOK_TYPE_LABELS } from '#shared/sirket/companies/book-types.ts';
import {
  COMPANY_STATUS_LABELS,
  COMPANY_STATUSES,
  GROUP_ROLE_LABELS,
  GROUP_ROLES,
} from '#shared/sirket/companies/company-types.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { optionsOf } from './options.ts';

/**
 * The keys must match those filterCompanies reads: under another key a select would find no text
 * there and let every company through. "arsiv" isn't among the keys it reads.
 */
export const COMPANY_FILTERS: readonly FilterDefinition[] = [
  { kind: 'search', key: 'ara', label: 'Kod, unvan, vergi no' },
  {
    kind: 'select',
    key: 'tur',
    label: 'Grup rolü',
    emptyLabel: 'Tüm grup rolleri',
    options: optionsOf(GROUP_ROLES, GROUP_ROLE_LABELS),
  },
  {
    kind: 'select',
    key: 'defter',
    label: 'Defter türü',
    emptyLabel: 'Tüm defter türleri',
    options: optionsOf(BOOK_TYPE_CODES, BOOK_TYPE_LABELS),
  },
  {
    kind: 'select',
    key: 'durum',
    label: 'Durum',
    emptyLabel: 'Tüm durumlar',
    options: optionsOf(COMPANY_STATUSES, COMPANY_STATUS_LABELS),
  },
  { kind: 'toggle', key: 'arsiv', label: 'Arşivdekileri göster' },
];

/** A hand-written address may hold anything: a filter that is no text doesn't count. */
export function filterCompanies(companies: readonly Company[], filters: FilterValues): Company[] {
  const passes = (key: string, value: string) => typeof filters[key] !== 'string' || filters[key] === value;
  // Both sides are folded the same way, so "cinar" finds "Çınar Tekstil". The text searched also
  // holds the tax office.
  const sought = typeof filters.ara === 'string' ? normalizeForSearch(filters.ara.trim()) : '';
  return companies.filter(
    ({ groupRole, bookType, status, code, name, taxNo, taxOffice }) =>
      passes('tur', groupRole) &&
      passes('defter', bookType) &&
      passes('durum', status) &&
      normalizeForSearch([code, name, taxNo ?? '', taxOffice ?? ''].join(' ')).includes(sought),
  );
}
