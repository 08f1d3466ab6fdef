/*
 * Shows the support staff quota of each pathway and the full-time equivalent of each person for
 * one month. The total headcount is typed here but kept by the parent: the text goes up through
 * onHeadcount, returns as a prop, and the parent asks for a new matrix with it. Everything below
 * the field is read from that matrix, so the field stays usable while the matrix is still
 * undefined.
 */
import type { ReactNode } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { NumberField } from '#kit/fields/typed-fields.tsx';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { ArgeMatrisi, ArgeMatrisSatiri } from '#shared/contracts/tesvik/personel/views.ts';
import { ARGE_PATHWAY_LABELS } from '#shared/tesvik/personel/records.ts';
import { HEADCOUNT_RANGE, MOST_STAFF, minutesText, wholeNumber } from './texts.ts';

type Quota = ArgeMatrisi['quotas'][number];
/**
 * Keyed by the contract's status type, so a status added there without a look here fails type
 * checking.
 */
const QUOTA_LOOK: Readonly<Record<Quota['status'], { tone: Tone; label: string }>> = {
  uygun: { tone: 'success', label: 'Kota içinde' },
  asildi: { tone: 'danger', label: 'Kota aşıldı' },
  eksik: { tone: 'warning', label: 'Hesaplanamadı' },
};

/**
 * Number() comes before the addition because adding a text to 0 would join the two instead of
 * summing them. Projects of 90 and 420 minutes give 510, shown as "8 saat 30 dk".
 */
const projectMinutes = ({ time }: ArgeMatrisSatiri) =>
  time.byProject.reduce((sum, { minutes }) => sum + Number(minutes), 0);

const of = columnsOf<ArgeMatrisSatiri>();
const COLUMNS = [
  of.text('Personel', ({ personRef }) => personRef),
  of.text('Proje süresi', (row) => minutesText(projectMinutes(row)), { align: 'right' }),
  of.figure('Tam zaman eşdeğer', ({ fullTimeEquivalent }) => fullTimeEquivalent, { exportType: 'sayi' }),
];

/**
 * The matrix is undefined until its query has data. The pager is built by the parent because it
 * moves the offset of the query behind these rows.
 */
interface Props {
  matrix: ArgeMatrisi | undefined;
  /** As typed. */
  headcount: string;
  onHeadcount(text: string): void;
  pager: ReactNode;
}

/**
 * An empty headcount is allowed and shows no error; "12a" or 1000001 shows the range message at
 * once. The quota cards do not depend on the total, which only chooses between the empty state and
 * the table. That total counts the whole month, while rows hold one page.
 */
export function QuotaTab({ matrix, headcount, onHeadcount, pager }: Props) {
  return (
    <div className="grid grid-cols-1 gap-4">
      <NumberField
        className="max-w-xs"
        label="Toplam personel sayısı"
        hint="Teknokent firmasının bütün personeli; küçük firmanın kotası daha yüksektir."
        value={headcount}
        onChange={onHeadcount}
        error={headcount && wholeNumber(headcount, MOST_STAFF) === null ? HEADCOUNT_RANGE : null}
      />
      {matrix?.quotas.map((quota) => (
        <QuotaCard key={quota.pathway} quota={quota} />
      ))}
      {matrix && !matrix.total && (
        <EmptyState
          compact
          title="Bu ay için personel yok"
          description="Kota, seçilen ayda statüsü kayıtlı personelden hesaplanır."
        />
      )}
      {matrix && matrix.total > 0 && (
        <section className="grid grid-cols-1 gap-2">
          <h2 className="font-semibold text-base">Tam zaman eşdeğer</h2>
          <DataTable
            data={matrix.rows}
            columns={COLUMNS}
            getRowId={({ personnelId }) => personnelId}
            storageKey="tesvik.arge-tze"
            exportTitle="Ar-Ge personelinin tam zaman eşdeğeri"
          />
          {pager}
        </section>
      )}
    </div>
  );
}

/**
 * Used above its declaration, which works because QuotaTab runs only after the module has loaded.
 * The notes take the warning tone only for an exceeded quota; a quota that could not be calculated
 * keeps the info tone, since its badge already warns.
 */
const QuotaCard = ({ quota }: { quota: Quota }) => (
  <Card
    title={`Destek personeli kotası · ${ARGE_PATHWAY_LABELS[quota.pathway]}`}
    actions={<StatusBadge {...QUOTA_LOOK[quota.status]} />}
  >
    <KpiGrid className="grid-cols-4 gap-3">
      <KpiCard title="Ar-Ge ve tasarım personeli" value={exactCount(quota.argeDesignCount)} />
      <KpiCard title="Destek personeli" value={exactCount(quota.supportCount)} />
      <KpiCard title="Kota oranı" value={quota.ratio} format="percent" />
      <KpiCard title="İzin verilen destek personeli" value={quota.allowed} />
    </KpiGrid>
    <NoteList notes={quota.notes} tone={quota.status === 'asildi' ? 'warning' : 'info'} />
  </Card>
);
