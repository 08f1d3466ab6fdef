/*
 * Builds the whole page for the currency conversion files of one company, from the header with its
 * file picker down to the tab in view. The page calls useDovizScreen once and passes the result
 * down, so header and content work from the same query and selection. Content settles the cases
 * without an open file first and only then provides the context in which the tabs run. Creating a
 * file goes through one form drawer, whichever button opened it.
 */
import { PlusIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { DosyaDurumu } from '#shared/contracts/tesvik/doviz/file-state.ts';
import { DD_SEKME_ADLARI, DD_SEKMELER, DOVIZ_DONUSUM_REPORT_CODE } from '#shared/tesvik/doviz/yerler.ts';
import { formatDate } from '#shared/text/dates.ts';
import { NO_COMPANY_REASON } from '../../app/context/company-scope.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useArchiving } from './actions.tsx';
import { fileForm } from './formlar/record-forms.ts';
import { type DovizScreen, type OpenFile, OpenFileContext, useDovizScreen } from './screen.ts';
import { ApplicationTab } from './sekmeler/basvuru.tsx';
import { HistoryTab } from './sekmeler/gecmis.tsx';
import { GeneralTab } from './sekmeler/genel.tsx';
import { PositionTab } from './sekmeler/pozisyon.tsx';

const TITLE = 'TCMB Döviz Dönüşüm Desteği';

/**
 * Typed over each state of a file, so a new one needs a tone before this compiles. The two waiting
 * states share the warning tone, and the label beside it tells them apart.
 */
const STATE_TONES: Readonly<Record<DosyaDurumu['state'], Tone>> = {
  hesaplanamiyor: 'neutral',
  uygun_degil: 'danger',
  belge_bekliyor: 'warning',
  banka_teyidi_bekliyor: 'warning',
  on_degerlendirme: 'success',
};

/**
 * The order of the tabs is that of DD_SEKMELER.
 */
const TABS = DD_SEKMELER.map((value) => ({ value, label: DD_SEKME_ADLARI[value] }));
/**
 * The keys must match the tab values, because the current tab is looked up here directly.
 */
const CONTENT = { genel: GeneralTab, pozisyon: PositionTab, basvuru: ApplicationTab, gecmis: HistoryTab };

export function DovizDonusumPage() {
  const screen = useDovizScreen();
  const { data, companyId, hasCompany } = screen;
  // Undefined while the data loads and also when the company has no file. In both cases the report
  // button is disabled, and the picker and the assessment note are left out.
  const selected = data?.selected;
  const form = useContractForm();
  // One element used in two places, the header and the empty state. Both copies open the same
  // drawer, which the page renders once. Suggestions may still be undefined if it is clicked
  // before the data arrives.
  const newFile = (
    <ActionButton
      permission="create"
      module="uyum"
      disabledReason={hasCompany ? null : NO_COMPANY_REASON}
      onClick={() => form.open(fileForm(companyId, data?.suggestions))}
    >
      <PlusIcon />
      Yeni hazırlık dosyası
    </ActionButton>
  );
  return (
    <div className="grid min-w-0 gap-5">
      <PageHeader
        title={TITLE}
        description="Ek-C pozisyonu, döviz satışlarının desteği, limitler, belgeler ve ödemeler."
        actions={
          <>
            <RaporAlDugmesi
              code={DOVIZ_DONUSUM_REPORT_CODE}
              params={{ sirket: companyId, dosya: selected?.file.id ?? null }}
              disabledReason={selected ? null : 'Önce bir hazırlık dosyası açın.'}
            />
            {newFile}
          </>
        }
        choice={data && selected && <FileChoice screen={screen} files={data.files} selected={selected} />}
      />
      {selected && (
        <GenelDegerlendirmeNotu
          code={DOVIZ_DONUSUM_REPORT_CODE}
          params={{ sirket: companyId, dosya: selected.file.id }}
        />
      )}
      <Content screen={screen} newFile={newFile} />
      {form.drawer}
    </div>
  );
}

/**
 * The checks run from the outside in, and each relies on the ones before: company, error, loading,
 * no file, open file. Put the loading check ahead of the error and a failed first read would show
 * as loading for good.
 */
function Content({ screen, newFile }: { screen: DovizScreen; newFile: ReactNode }) {
  const { query, data, hasCompany, sekme } = screen;
  // Comes first because without a company there are no files to wait for, and a loading text would
  // mislead.
  if (!hasCompany) return <ScopeNeeded description={NO_COMPANY_REASON} />;
  if (query.error)
    return (
      <QueryErrorNotice error={query.error} what="Hazırlık dosyaları" onRetry={() => void query.refetch()} />
    );
  if (!data) return <p className="text-muted text-sm">Hazırlık dosyaları yükleniyor…</p>;
  const { selected, suggestions, reason } = data;
  // The reason comes with the data, so the text for an empty list is decided where the data is
  // made.
  if (!selected)
    return <EmptyState title="Henüz hazırlık dosyası yok" description={reason} action={newFile} />;
  const Tab = CONTENT[sekme];
  // The tabs need a file that is surely there, which holds only from this point on. The object is
  // new at each render, so components reading the context render again along with this one.
  const open: OpenFile = { screen, selected, suggestions };
  // The key is the file's id: choosing another file remounts the tab, so drafts or open dialogs of
  // the previous file don't linger. A refetch of the same file keeps the id and thus the tab's
  // state.
  return (
    <OpenFileContext value={open}>
      <TabBar tabs={TABS} value={sekme} onChange={screen.selectTab}>
        <Tab key={selected.file.id} />
      </TabBar>
    </OpenFileContext>
  );
}

interface ChoiceProps {
  screen: DovizScreen;
  files: readonly { id: string; label: string; formDate: string; status: 'aktif' | 'arsiv' }[];
  selected: DosyaDurumu;
}

/**
 * Sits in the page header, outside the provider of the open file, which is why screen and selected
 * come in as props.
 */
function FileChoice({ screen, files, selected: { file, state, stateLabel } }: ChoiceProps) {
  // A separate instance from those in the tabs, with its own dialog rendered at the end of this
  // row.
  const archiving = useArchiving(screen.companyId);
  // Archived files in the list are marked in their label, and the action beside it turns with the
  // status of the selected file: archive when aktif, otherwise reactivate.
  return (
    <div className="flex flex-wrap items-end gap-3">
      <SelectField
        label="Hazırlık dosyası"
        className="w-80"
        value={file.id}
        onChange={screen.selectFile}
        options={files.map(({ id, label, formDate, status }) => ({
          value: id,
          label: `${label} · ${formatDate(formDate)}${status === 'arsiv' ? ' (arşivde)' : ''}`,
        }))}
      />
      <StatusBadge label={stateLabel} tone={STATE_TONES[state]} className="mb-1.5" />
      <ActionButton
        variant="ghost"
        size="sm"
        className="mb-1"
        permission="edit"
        module="uyum"
        disabledReason={archiving.reason(file)}
        onClick={() => archiving.ask('dosya', file, file.label)}
      >
        {file.status === 'aktif' ? 'Dosyayı arşive al' : 'Dosyayı yeniden etkinleştir'}
      </ActionButton>
      <ArchiveToggle
        className="mb-2 ml-auto"
        checked={screen.includeArchived}
        onChange={screen.setIncludeArchived}
      />
      {archiving.dialog}
    </div>
  );
}
