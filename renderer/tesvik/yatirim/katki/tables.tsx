/*
 * Three tables of the contribution ledger, which get their query and rows as props and load
 * neither themselves. The query goes through tabloDurumu into each DataTable, while the rows may
 * be undefined until there is something to show. Pools starts a new use or hands a pool to the
 * guide, Uses changes the status of uses already written, and Periods only shows totals. Pools and
 * Uses put a company column in front when the scope names no company.
 */
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import {
  type KatkiDefteri,
  type KatkiKullanimKaydi,
  tesvikUseStatus,
} from '#shared/contracts/tesvik/yatirim/katki.ts';
import { periodLabel } from '#shared/tesvik/yatirim/katki/periods.ts';
import { TESVIK_CERTIFICATE_STATUS_LABELS } from '#shared/tesvik/yatirim/records.ts';
import { POOL_BASIS_LABELS } from '#shared/vergi/tesvik/certificates.ts';
import { useUrlFilters } from '../../../app/context/url-filters.ts';
import { useTesvikScope } from '../../kit/scope.ts';
import { useStatusActions } from '../../kit/status-actions.ts';
import { contributionForm, type Pool } from './forms.tsx';
import { usePeriodOptions } from './periods.ts';

/**
 * Taken from tabloDurumu's own parameter, so the props of the three tables follow whatever that
 * helper accepts.
 */
type Query = Parameters<typeof tabloDurumu>[0];

/**
 * The row type is given once here; every accessor below is then checked against Pool, and a
 * renamed field fails to compile.
 */
const ofPool = columnsOf<Pool>();
/**
 * Kept at module level, so the array stays the same between renders while a company is chosen. The
 * company column is left out because it would repeat one name in all rows of a single company.
 */
const POOL_COLUMNS = [
  ofPool.text('Belge', ({ certificateNo }) => certificateNo),
  ofPool.figure('Katkı havuzu', ({ pool }) => pool),
  ofPool.text('Dayanağı', ({ poolBasis }) => POOL_BASIS_LABELS[poolBasis], { givesWay: true }),
  ofPool.figure('Önceden kullanılan', ({ carriedUse }) => carriedUse),
  ofPool.figure('Defterdeki kullanım', ({ ledgerUse }) => ledgerUse),
  ofPool.figure('Kalan katkı', ({ remaining }) => remaining),
  ofPool.percent('Vergi indirimi', ({ discountRate }) => discountRate),
  ofPool.status(
    TESVIK_CERTIFICATE_STATUS_LABELS,
    ({ certificateStatus }) => certificateStatus,
    'Belge durumu',
  ),
];
/**
 * Stands apart from POOL_COLUMNS because it is put in front only when the scope has no companyId.
 */
const POOL_COMPANY = ofPool.text('Şirket', ({ companyName }) => companyName);

interface PoolsProps {
  query: Query;
  pools: readonly Pool[] | undefined;
  onGuide(pool: Pool): void;
}

/**
 * The period options are computed during render and not when the row action is chosen, since
 * usePeriodOptions reads the context and a hook can't run in an event handler. While pools is
 * undefined, the export list becomes empty, because a Set made from undefined has no members.
 * Pools of companies a, b and a give the export a and b, each once.
 */
export function Pools({ query, pools, onGuide }: PoolsProps) {
  const { companyId } = useTesvikScope();
  const { reasonFor } = usePermission();
  const form = useContractForm();
  const periods = usePeriodOptions();
  return (
    <>
      <DataTable
        {...tabloDurumu(query)}
        storageKey="tesvik.katki-havuzlari"
        data={pools}
        columns={companyId ? POOL_COLUMNS : [POOL_COMPANY, ...POOL_COLUMNS]}
        getRowId={({ certificateId }) => certificateId}
        exportTitle="Katkı havuzları"
        exportCompanyIds={[...new Set(pools?.map((pool) => pool.companyId))]}
        emptyState={
          <EmptyState
            compact
            title="Katkı doğuran belge yok"
            description="Önce Teşvik Belgeleri ve DİİB ekranından belgenizi ve harcamalarını girin."
          />
        }
        rowActions={() => [
          {
            label: 'Kullanım ekle',
            disabledReason: reasonFor('create', 'tesvik'),
            // Only sets the form going; it becomes visible through form.drawer below, so that
            // element has to stay rendered beside the table.
            onSelect: (pool) => form.open(contributionForm(pool, periods)),
          },
          { label: 'Beyan rehberini aç', onSelect: onGuide },
        ]}
      />
      {form.drawer}
    </>
  );
}

/**
 * The keys are the stored values of source and cappedBy. The columns look labels up by them, so a
 * value added to the contract needs its label here too.
 */
const SOURCES = { yatirim: 'Yatırım kazancı', diger: 'Diğer kazanç' } as const;
const CAPPED_BY = { kalan_katki: 'Kalan katkı', diger_siniri: 'Diğer kazanç sınırı' } as const;

const ofUse = columnsOf<KatkiKullanimKaydi>();
/**
 * Cumulative and added base stand side by side: the first is the running total of the year, the
 * second the part of this record. A use without a cappedBy skips the lookup and passes the empty
 * value on, while kalan_katki becomes “Kalan katkı”.
 */
const USE_COLUMNS = [
  ofUse.text('Dönem', ({ period }) => periodLabel(period)),
  ofUse.text('Belge', ({ certificateNo }) => certificateNo),
  ofUse.text('Kaynak', ({ source }) => SOURCES[source]),
  ofUse.money('Kümülatif matrah', ({ cumulativeBaseMinor }) => cumulativeBaseMinor, { givesWay: true }),
  ofUse.money('Matrah farkı', ({ taxableBaseMinor }) => taxableBaseMinor),
  ofUse.figure('Kullanılan katkı', ({ used }) => used),
  ofUse.text('Sınırlayan', ({ cappedBy }) => cappedBy && CAPPED_BY[cappedBy], { givesWay: true }),
  ofUse.status({ aktif: 'Etkin', iptal: 'İptal edildi' }, ({ status }) => status, 'Kayıt'),
];
const USE_COMPANY = ofUse.text('Şirket', ({ companyName }) => companyName);

/**
 * Shows the uses as they are given. A status change runs through useStatusActions, which supplies
 * both the row actions and the dialog, so status.dialog must stay rendered for the actions to have
 * somewhere to ask.
 */
export function Uses({ query, uses }: { query: Query; uses: KatkiDefteri['uses'] | undefined }) {
  const { companyId } = useTesvikScope();
  // The toggle only writes the key iptal into the URL filters. Nothing here filters the rows by
  // it, so whoever supplies uses has to take the same key into account.
  const [filters, setFilters] = useUrlFilters();
  // The pairs are target statuses with their action labels, and next in the texts is the target,
  // not the present status. Thus iptal gives the cancelling title, button and success message, and
  // aktif the reactivating ones.
  const status = useStatusActions(
    tesvikUseStatus,
    [
      ['iptal', 'İptal et'],
      ['aktif', 'Yeniden etkinleştir'],
    ],
    ({ certificateNo, period }: KatkiKullanimKaydi, next) => ({
      title: next === 'iptal' ? 'Katkı kullanımını iptal et' : 'Katkı kullanımını yeniden etkinleştir',
      description: `${certificateNo} · ${periodLabel(period)}. Kayıt silinmez; gerekçe sürüm geçmişine yazılır. Bir yılın kayıtları sondan başa doğru iptal edilir.`,
      confirmLabel: next === 'iptal' ? 'İptal et' : 'Etkinleştir',
      success:
        next === 'iptal' ? 'Katkı kullanımı iptal edildi.' : 'Katkı kullanımı yeniden etkinleştirildi.',
    }),
  );
  return (
    <>
      <DataTable
        {...tabloDurumu(query)}
        storageKey="tesvik.katki-kullanimlari"
        data={uses}
        columns={companyId ? USE_COLUMNS : [USE_COMPANY, ...USE_COLUMNS]}
        getRowId={({ id }) => id}
        exportTitle="Katkı kullanımları"
        exportCompanyIds={[...new Set(uses?.map((use) => use.companyId))]}
        toolbar={
          <FilterBar
            filters={[{ kind: 'toggle', key: 'iptal', label: 'İptal edilenleri de göster' }]}
            values={filters}
            onChange={setFilters}
          />
        }
        emptyState={
          <EmptyState
            compact
            title="Kullanım kaydı yok"
            description="Katkı havuzları sekmesinde belgenin satırından ilk kullanımı ekleyin."
          />
        }
        rowActions={status.actionsOf}
      />
      {status.dialog}
    </>
  );
}

/**
 * The element type of the contract's periods list, so the columns below follow the contract
 * without a second declaration.
 */
type Period = KatkiDefteri['periods'][number];
const ofPeriod = columnsOf<Period>();
const PERIOD_COLUMNS = [
  ofPeriod.text('Dönem', ({ period }) => periodLabel(period)),
  ofPeriod.figure('Matrah', ({ taxableBase }) => taxableBase),
  ofPeriod.figure('Yatırım kazancında', ({ investmentUsed }) => investmentUsed),
  ofPeriod.figure('Diğer kazançta', ({ otherUsed }) => otherUsed),
  ofPeriod.figure('Toplam kullanım', ({ total }) => total),
  ofPeriod.count('Kayıt', ({ count }) => count),
];

/**
 * The period itself is the row id, so the list may hold each period only once. There is no company
 * column either: rows of several companies would have to be summed up by period before they come
 * here.
 */
export const Periods = ({ query, periods }: { query: Query; periods: Period[] | undefined }) => (
  <DataTable
    {...tabloDurumu(query)}
    storageKey="tesvik.katki-donemleri"
    data={periods}
    columns={PERIOD_COLUMNS}
    getRowId={({ period }) => period}
    exportTitle="Dönemlere göre katkı kullanımı"
    emptyState={<EmptyState compact title="Kullanım kaydı yok" />}
  />
);
