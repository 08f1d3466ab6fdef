/*
 * Shows the management balance sheets of a group in two tabs: a list where sheets are added,
 * edited and archived, and a consolidated view of chosen companies. A single state, `companyIds`,
 * decides both which tab is open and what is consolidated. In the list, a row holds just a
 * summary, so editing first fetches the full sheet and the form opens when it arrives. The
 * consolidated tab starts with no company ticked and reads its figures once there is at least one.
 */
import { useState } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import {
  type SheetDetail,
  type SheetSummary,
  yonetimBilancosuDurum,
} from '#shared/contracts/kapanis/grup.ts';
import { consolidatedRows } from '#shared/kapanis/grup/consolidated-rows.ts';
import { SECTION_KEYS } from '#shared/kapanis/grup/layouts.ts';
import { RECORD_STATUS_LABELS, YONETIM_BILANCOSU_REPORT_CODE } from '#shared/kapanis/grup/names.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { Answered } from '../frame/answered.tsx';
import { DefterTuruUyarisi } from '../frame/book-type-warning.tsx';
import {
  CompanyChecks,
  GroupNote,
  GroupReportButton,
  GroupTable,
  useGroup,
  Warnings,
} from './group-parts.tsx';
import { SheetForm } from './sheet-form.tsx';
import { useRecordActions } from './use-record-actions.ts';

/**
 * Adds one of the two counts over the sections. Sections with 3 of 5 and 2 of 4 items entered come
 * out as 5 and 9, shown in the table as '5 / 9'.
 */
const counted = ({ totals }: SheetSummary, count: 'entered' | 'expected') =>
  SECTION_KEYS.reduce((sum, key) => sum + totals[key][count], 0);

function Sheets() {
  const { selectedId, nameOf } = useGroup();
  const [includeArchived, setIncludeArchived] = useState(false);
  // Three states in one: null keeps the form closed, `{ sheet: null }` opens it blank for a new
  // sheet, and `{ sheet }` opens it on an existing one. The wrapping object is what tells 'closed'
  // from 'new'.
  const [form, setForm] = useState<{ sheet: SheetDetail | null } | null>(null);
  const list = useApiQuery('yonetimBilancosu.liste', { companyId: selectedId, includeArchived });
  // A read run as a mutation, because it has to start on a click rather than on render. The form
  // is opened from `onSuccess`, so a failed fetch gives a toast and leaves the form as it was.
  const open = useApiMutation('yonetimBilancosu.getir', {
    onSuccess: (sheet) => setForm({ sheet }),
    onError: notifyError,
  });
  // There is no message for `kapali`, and a status without a message yields no action, so sheets
  // can be archived and reactivated from here but not closed.
  const { rowActions, dialog } = useRecordActions<SheetSummary>(
    yonetimBilancosuDurum,
    { arsiv: 'Bilanço arşive alındı.', aktif: 'Bilanço yeniden etkinleştirildi.' },
    ({ id }) => open.mutate({ id }),
  );
  const column = columnsOf<SheetSummary>();
  return (
    <>
      <ActionButton
        className="justify-self-start"
        permission="create"
        module="analiz"
        onClick={() => setForm({ sheet: null })}
      >
        Bilanço ekle
      </ActionButton>
      <DataTable
        {...tabloDurumu(list)}
        caption="Yönetim bilançoları"
        data={list.data}
        getRowId={({ id }) => id}
        rowActions={rowActions}
        toolbar={<ArchiveToggle checked={includeArchived} onChange={setIncludeArchived} />}
        emptyState={<EmptyState compact title="Yönetim bilançosu girilmemiş" />}
        columns={[
          column.date('Tarih', (row) => row.sheetDate),
          column.text('Şirket', (row) => nameOf(row.companyId), { maxWidth: '10rem' }),
          column.text('Düzen', (row) => row.layoutName, { givesWay: true }),
          column.figure('Dönen varlık', (row) => row.totals.currentAssets.figure),
          column.figure('Kısa vadeli', (row) => row.totals.shortLiabilities.figure),
          column.figure('Uzun vadeli', (row) => row.totals.longLiabilities.figure),
          column.text('Girilen kalem', (row) => `${counted(row, 'entered')} / ${counted(row, 'expected')}`),
          column.status(RECORD_STATUS_LABELS, (row) => row.status),
        ]}
      />
      {form && <SheetForm sheet={form.sheet} onClose={() => setForm(null)} />}
      {dialog}
    </>
  );
}

/**
 * The query hook sits inside a JSX prop but still runs on each render of this component, which
 * keeps the hook order stable. The page mounts the component when at least one company is chosen,
 * so the query is not asked for an empty list.
 */
function Consolidated({ companyIds }: { companyIds: string[] }) {
  return (
    <Answered query={useApiQuery('yonetimBilancosu.konsolide', { companyIds })} what="Konsolide görünüm">
      {(view) => {
        // `unmatched` is counted per record in the card, while the list under the cards shows each
        // distinct message once: three records sharing two messages read as 3 left out above two
        // bullets.
        const { elimination, matchedCount, unmatched, netCurrentAssets, netShortLiabilities } =
          view.intercompany;
        // One text serves as the line above the table and as the table's `scope`, so both name the
        // same sheet dates. A company without a sheet stays in the text with 'bilanço yok' instead
        // of dropping out.
        const dates = view.companies
          .map(({ name, sheetDate }) => `${name}: ${sheetDate ? formatDate(sheetDate) : 'bilanço yok'}`)
          .join('; ');
        return (
          <>
            <Warnings items={view.warnings} />
            <p className="text-muted text-sm">{dates}</p>
            <GroupTable
              caption="Konsolide yönetim bilançosu"
              scope={dates}
              lines={consolidatedRows(view)}
              companies={view.companies}
            />
            <div className="grid grid-cols-3 gap-3">
              <KpiCard
                title="Şirketler arası mahsup"
                value={elimination}
                subtitle={`${formatInteger(matchedCount)} kayıt eşleşti, ${formatInteger(unmatched.length)} kayıt dışarıda kaldı`}
              />
              <KpiCard title="Mahsup sonrası dönen varlık" value={netCurrentAssets} />
              <KpiCard title="Mahsup sonrası kısa vadeli borç" value={netShortLiabilities} />
            </div>
            {unmatched.length > 0 && (
              <BulletList items={[...new Set(unmatched.map(({ message }) => message))]} emptyText="" />
            )}
          </>
        );
      }}
    </Answered>
  );
}

/**
 * The `konsolide` value is compared literally in the page below; a tab with another value would
 * open the list.
 */
const TABS = [
  { value: 'bilancolar', label: 'Bilançolar' },
  { value: 'konsolide', label: 'Konsolide görünüm' },
];

export function YonetimBilancosuPage() {
  // The group's selected company narrows the list and the report's `sirket` parameter. The
  // consolidated view does not use it and goes by the ticked companies.
  const { selectedId } = useGroup();
  /** The companies of the consolidated tab, while that is open. */
  const [companyIds, setCompanyIds] = useState<string[] | null>(null);
  // An empty array is truthy, so `[]` means the consolidated tab is open with nothing ticked, and
  // the company checks appear. The figures below test the length instead. Going back to the list
  // sets null, which discards the ticked companies.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Yönetim Bilançosu"
        description="Şirkete özel kısa yönetim bilançosu (standart düzen, POS ve akreditifli düzen veya özel düzen) ve şirketlerin birleşik görünümü."
        actions={
          <GroupReportButton
            code={YONETIM_BILANCOSU_REPORT_CODE}
            baslik="Yönetim Bilançosu raporu"
            companyIds={companyIds ?? []}
            params={selectedId ? { sirket: selectedId } : {}}
          />
        }
      />
      <DefterTuruUyarisi />
      <GroupNote />
      <TabBar
        tabs={TABS}
        value={companyIds ? 'konsolide' : 'bilancolar'}
        onChange={(tab) => setCompanyIds(tab === 'konsolide' ? [] : null)}
      />
      {companyIds ? <CompanyChecks ids={companyIds} onChange={setCompanyIds} /> : <Sheets />}
      {companyIds?.length ? <Consolidated companyIds={companyIds} /> : null}
    </div>
  );
}
