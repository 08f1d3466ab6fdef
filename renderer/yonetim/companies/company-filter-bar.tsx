/*
 * Draws the search box, three selects and the archive switch above a list of companies. It keeps
 * no state: values come in through the props, and each edit goes out as a new filters object with
 * one key replaced. The archive switch travels apart from the filters, through its own pair of
 * props.
 */
import { OptionSelect } from '#kit/form/option-select.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { BOOK_TYPE_CODES, BOOK_TYPE_LABELS } from '#shared/companies/book-types.ts';
import {
  COMPANY_STATUS_LABELS,
  COMPANY_STATUSES,
  GROUP_ROLE_LABELS,
  GROUP_ROLES,
} from '#shared/companies/company-types.ts';
import type { CompanyFilters } from './company-filters.ts';
import { optionsOf } from './options.ts';

interface Props {
  filters: CompanyFilters;
  /**
   * Gets the whole set of filters, not just the changed one, so the parent can store it as it is.
   */
  onChange(filters: CompanyFilters): void;
  includeArchived: boolean;
  onIncludeArchived(include: boolean): void;
}

/**
 * The names are keys of CompanyFilters, and "as const" keeps them as literals so that
 * filters[name] type-checks. Note that "tur" offers roles in the group, not company types.
 */
const SELECTS = [
  {
    name: 'tur',
    label: 'Grup rolü',
    all: 'Tüm grup rolleri',
    options: optionsOf(GROUP_ROLES, GROUP_ROLE_LABELS),
  },
  {
    name: 'defter',
    label: 'Defter türü',
    all: 'Tüm defter türleri',
    options: optionsOf(BOOK_TYPE_CODES, BOOK_TYPE_LABELS),
  },
  {
    name: 'durum',
    label: 'Durum',
    all: 'Tüm durumlar',
    options: optionsOf(COMPANY_STATUSES, COMPANY_STATUS_LABELS),
  },
] as const;

export function CompanyFilterBar({ filters, onChange, includeArchived, onIncludeArchived }: Props) {
  return (
    <>
      <Input
        type="search"
        aria-label="Şirketlerde ara"
        placeholder="Kod, unvan, vergi no"
        className="w-52"
        value={filters.ara ?? ''}
        onChange={(event) => onChange({ ...filters, ara: event.target.value })}
      />
      {SELECTS.map(({ name, label, all, options }) => (
        <div key={name} className="w-44">
          <OptionSelect
            id={`suzgec-${name}`}
            label={label}
            value={filters[name] ?? ''}
            emptyLabel={all}
            options={options}
            onChange={(value) => onChange({ ...filters, [name]: value })}
          />
        </div>
      ))}
      <ArchiveToggle checked={includeArchived} onChange={onIncludeArchived} />
    </>
  );
}
