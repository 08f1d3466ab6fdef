/*
 * Sets out the columns of a table that has one company per row. An accessor gives the plain value
 * of a column, and a cell renderer takes over where the screen needs more than that, such as a
 * badge or a formatted date. The health text and the source labels come from the same helpers in
 * both places, so the value behind a cell can't drift from what the cell shows.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import type { SirketSagligi } from '#shared/contracts/kaynak/veri-sagligi.ts';
import { COMPANY_STATUS_LABELS, COMPANY_TYPE_LABELS } from '#shared/sirket/companies/company-types.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { COMPANY_STATUS_TONES } from '../company-columns.tsx';
import { kaynakRozetleri, saglikHucresi } from './company-health.ts';

export const COMPANY_HEALTH_COLUMNS: readonly DataColumn<SirketSagligi>[] = [
  {
    id: 'name',
    header: 'Şirket',
    // The value is the name alone; the code appears only in the cell.
    accessorFn: ({ name }) => name,
    cell: ({ name, code }) => (
      <>
        <span className="font-medium">{name}</span> <span className="text-muted text-xs">{code}</span>
      </>
    ),
  },
  { id: 'companyType', header: 'Tür', accessorFn: ({ companyType }) => COMPANY_TYPE_LABELS[companyType] },
  {
    id: 'saglik',
    header: 'Veri',
    accessorFn: (sirket) => saglikHucresi(sirket).metin,
    cell: (sirket) => {
      const { metin, ton } = saglikHucresi(sirket);
      // The badge takes its short text and tone from the helper, while the description is the
      // summary that came with the row.
      return <StatusBadge label={metin} tone={ton} description={sirket.ozet} />;
    },
  },
  {
    id: 'kaynaklar',
    header: 'Kaynaklar',
    // Two sources give one string such as 'kaynak: GMS, kaynak: Zirve'; a company without sources
    // gives an empty one.
    accessorFn: (sirket) => kaynakRozetleri(sirket).join(', '),
    cell: (sirket) => (
      <span className="flex gap-1">
        {kaynakRozetleri(sirket).map((rozet) => (
          <StatusBadge key={rozet} label={rozet} tone="info" hideSymbol />
        ))}
      </span>
    ),
  },
  {
    id: 'sonAktarim',
    header: 'Son aktarım',
    // The raw value goes out unformatted, and only the cell turns it into text, with a dash when
    // there has been no transfer.
    accessorFn: ({ sonAktarim }) => sonAktarim,
    cell: ({ sonAktarim }) => (sonAktarim ? formatDateTime(sonAktarim) : '—'),
    meta: { exportType: 'tarihsaat' },
  },
  {
    id: 'status',
    header: 'Durum',
    accessorFn: ({ status }) => COMPANY_STATUS_LABELS[status],
    cell: ({ status }) => (
      <StatusBadge label={COMPANY_STATUS_LABELS[status]} tone={COMPANY_STATUS_TONES[status]} />
    ),
  },
];
