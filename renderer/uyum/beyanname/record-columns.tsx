/*
 * Defines the columns of the declaration list, with separate renderings for the screen and for
 * export. The amounts column shows a short summary and, for an estimate, a list of the amounts
 * that are partial or unknown. Badges don't reach an export, so the same marks are written out
 * there as words.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import type { DeclarationStatus } from '#shared/beyanname/records/statuses.ts';
import { DECLARATION_TOTAL_FIELDS } from '#shared/beyanname/records/totals.ts';
import type { Declaration } from '#shared/contracts/beyanname/beyanname.ts';
import { BILGI_BEKLENIYOR, formatMoneyMinor } from '#shared/text/display.ts';

/**
 * Counts amounts the record has, since missing ones are filtered out before the cut. A record with
 * five shows the first three in field order.
 */
const SUMMARY_FIELDS = 3;
const OUTDATED = 'Güncel değil';

export const STATUS_TONE: Readonly<Record<DeclarationStatus, Tone>> = {
  taslak: 'warning',
  verildi: 'success',
  duzeltme: 'neutral',
  arsiv: 'neutral',
  turetilmis: 'info',
  yerini_aldi: 'neutral',
};

/**
 * Tests for the key and not the value, so an entered zero is shown. With no amounts the joined
 * text is empty and the fallback takes its place.
 */
const summaryOf = ({ kind, totals }: Declaration): string =>
  DECLARATION_TOTAL_FIELDS[kind]
    .filter(({ key }) => key in totals)
    .slice(0, SUMMARY_FIELDS)
    .map(({ key, label }) => `${label}: ${formatMoneyMinor(totals[key])}`)
    .join(' · ') || 'Tutar girilmemiş';

/** The amounts of an estimate that are lower bounds or unknown. */
const unsureFields = ({ kind, turetme }: Declaration) =>
  DECLARATION_TOTAL_FIELDS[kind].filter(({ key }) =>
    ['kismi', 'eksik'].includes(turetme?.alanDurumlari[key] ?? ''),
  );

/** Outside the program nobody sees the marks beside the amounts. */
const exportedSummary = (record: Declaration): string => {
  // An unsure amount that is present is a lower bound; one without a key is still awaited.
  // Lowercasing by Turkish rules keeps dotted and dotless i apart.
  const unsure = unsureFields(record).map(
    ({ key, label }) =>
      `${label} ${key in record.totals ? 'kısmi' : BILGI_BEKLENIYOR.toLocaleLowerCase('tr')}`,
  );
  // A record with no unsure fields, such as one without a derivation, exports the plain summary
  // without brackets.
  return [summaryOf(record), ...(unsure.length ? [`(${unsure.join(', ')})`] : [])].join(' ');
};

/**
 * Isn't bound by the summary's limit of three, so a doubtful amount further down the field order
 * still shows here. The derivation's note on a field appears as its tooltip.
 */
function TuretmeAlanlari({ record }: { record: Declaration }) {
  const { totals, turetme } = record;
  const unsure = unsureFields(record);
  if (!unsure.length) return null;
  return (
    <ul className="mt-1 flex flex-wrap items-center gap-x-3 gap-y-1 text-xs">
      {unsure.map(({ key, label }) => (
        <li key={key} title={turetme?.alanNotlari[key]}>
          {label}:{' '}
          {key in totals ? (
            <>
              {formatMoneyMinor(totals[key])} <StatusBadge tone="warning" label="kısmi" />
            </>
          ) : (
            <span className="text-muted">{BILGI_BEKLENIYOR}</span>
          )}
        </li>
      ))}
    </ul>
  );
}

export const RECORD_COLUMNS: readonly DataColumn<Declaration>[] = [
  { id: 'donem', header: 'Dönem', accessorFn: ({ periodText }) => periodText },
  { id: 'tur', header: 'Tür', accessorFn: ({ kindLabel }) => kindLabel },
  {
    id: 'durum',
    header: 'Durum',
    accessorFn: ({ statusText }) => statusText,
    cell: ({ status, statusText, outdated }) => (
      <span className="flex flex-wrap gap-1">
        <StatusBadge tone={STATUS_TONE[status]} label={statusText} />
        {outdated && <StatusBadge tone="warning" label={OUTDATED} />}
      </span>
    ),
    meta: {
      // Appends the outdated mark to the status, which on screen is a second badge.
      exportValue: ({ statusText, outdated }) => (outdated ? `${statusText} · ${OUTDATED}` : statusText),
    },
  },
  {
    id: 'tutarlar',
    header: 'Tutarlar',
    accessorFn: summaryOf,
    enableSorting: false,
    // The summary alone would show a partial amount as if it were final, so the list of unsure
    // fields goes beneath it.
    cell: (record) => (
      <div className="tabular-nums">
        {summaryOf(record)}
        <TuretmeAlanlari record={record} />
      </div>
    ),
    meta: { wrap: true, givesWay: false, maxWidth: '48rem', exportValue: exportedSummary },
  },
  { id: 'kaynak', header: 'Kaynak', accessorFn: ({ sourceText }) => sourceText },
];
