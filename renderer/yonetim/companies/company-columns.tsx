/*
 * Describes the columns of a company table, from the short code to the status. In each column
 * accessorFn gives the plain value of a company, and cell, where there is one, gives the markup
 * drawn for it. The coded fields go through shared label maps, so the values are Turkish words and
 * not the stored codes.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { BOOK_TYPE_LABELS } from '#shared/sirket/companies/book-types.ts';
import {
  COMPANY_STATUS_LABELS,
  COMPANY_TYPE_LABELS,
  type CompanyStatus,
  GROUP_ROLE_LABELS,
} from '#shared/sirket/companies/company-types.ts';

/**
 * The record must name every CompanyStatus, so a new status won't compile until it has a tone
 * here.
 */
export const COMPANY_STATUS_TONES: Readonly<Record<CompanyStatus, Tone>> = {
  aktif: 'success',
  kapali: 'warning',
  arsiv: 'neutral',
};

/** "Limited şirket · Bağlı şirket"; that a company stands alone goes without saying. */
function kindOf({ companyType, groupRole }: Company): string {
  const type = COMPANY_TYPE_LABELS[companyType];
  return groupRole === 'bagimsiz' ? type : `${type} · ${GROUP_ROLE_LABELS[groupRole]}`;
}

export const COMPANY_COLUMNS: readonly DataColumn<Company>[] = [
  {
    id: 'code',
    header: 'Kod',
    accessorFn: ({ code }) => code,
    cell: ({ code }) => <span className="font-mono">{code}</span>,
  },
  {
    id: 'name',
    header: 'Unvan',
    accessorFn: ({ name }) => name,
    cell: ({ name }) => <span className="font-medium">{name}</span>,
  },
  {
    id: 'taxNo',
    header: 'Vergi no',
    accessorFn: ({ taxNo }) => taxNo,
    // Only the drawn cell turns a null tax number into a dash; the accessor still gives null.
    cell: ({ taxNo }) => <span className="tabular-nums">{taxNo ?? '—'}</span>,
  },
  {
    id: 'companyType',
    header: 'Tür',
    accessorFn: kindOf,
  },
  { id: 'bookType', header: 'Defter', accessorFn: ({ bookType }) => BOOK_TYPE_LABELS[bookType] },
  {
    id: 'status',
    header: 'Durum',
    // Gives the label, not the code: a company with "aktif" yields the same words as its badge
    // shows.
    accessorFn: ({ status }) => COMPANY_STATUS_LABELS[status],
    cell: ({ status }) => (
      <StatusBadge label={COMPANY_STATUS_LABELS[status]} tone={COMPANY_STATUS_TONES[status]} />
    ),
  },
];
