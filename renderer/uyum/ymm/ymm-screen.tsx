/*
 * Lists the YMM files in scope, opens the chosen one below the table, and offers forms for adding
 * and editing them. One query, keyed by company and archive switch, feeds the summary, the table
 * and the closing notice. The record actions are created once here and passed down to the detail,
 * so the dialogs they open are drawn in a single place at the end of the page. Both ways into the
 * file form go through openFile, which needs the company's periods first.
 */
import { useQueryClient } from '@tanstack/react-query';
import { Notice } from '#kit/fields/notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { OkunanOzet } from '#kit/ozet/okunan-ozet.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { RecordSection } from '#kit/record/record-section.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { type YmmDosya, type YmmDosyalarView, ymmDurumDegistir } from '#shared/contracts/uyum/ymm.ts';
import { YMM_FILE_PHASE_LABELS, YMM_NOTE_KODU, type YmmTarget } from '#shared/uyum/ymm/files.ts';
import { queryOf, useApiQuery } from '../../app/api/hooks.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useChosen } from '../../tesvik/girisim/girisim-ortak.tsx';
import { useTesvikScope } from '../../tesvik/kit/scope.ts';
import { FileDetail } from './file-detail.tsx';
import { fileForm } from './forms.ts';

type FileRow = YmmDosyalarView['files'][number];

const ofFile = columnsOf<FileRow>();
/**
 * Kept outside the component, so the table gets the same column array on every render. Each
 * accessor receives the whole row, in which the file sits beside its company name, its counts and
 * its last snapshot; a file without a snapshot yields undefined for the date.
 */
const COLUMNS = [
  ofFile.text('Dosya', ({ file }) => file.title),
  ofFile.text('Şirket', ({ companyName }) => companyName, { givesWay: true }),
  ofFile.text('Vergi', ({ file }) => (file.taxKind === 'GV' ? 'Gelir' : 'Kurumlar')),
  ofFile.text('Yıl', ({ file }) => String(file.year)),
  ofFile.status(YMM_FILE_PHASE_LABELS, ({ file }) => file.phase, 'Aşama', {
    hazirlik: 'info',
    inceleme: 'warning',
    kapandi: 'neutral',
  }),
  ofFile.count('Hazır', ({ ready }) => ready),
  ofFile.count('Açık', ({ open }) => open),
  ofFile.date('Anlık görüntü', ({ lastSnapshot }) => lastSnapshot?.createdAt),
];

export function YmmDosyaPage() {
  const { companyId, companyReason } = useTesvikScope();
  const [filters, _setFilters] = useUrlFilters();
  const { reasonFor } = usePermission();
  const actions = useRecordActions<YmmTarget>('tesvik', ymmDurumDegistir);
  // The comparison is strict: a missing filter counts as false, so archived files stay out until
  // the switch asks for them.
  const includeArchived = filters.arsiv === true;
  const query = useApiQuery('ymm.dosyalar', { companyId, includeArchived });
  const view = query.data;
  // The detail below is keyed by this same id, so choosing another file mounts it anew instead of
  // carrying over what was typed for the last one.
  const { chosen, choose } = useChosen(view?.files, ({ file }) => file.id);
  const cache = useQueryClient();
  // The periods are fetched for the owner of the file, because the form is built from them.
  // Without an owner nothing opens. A failed fetch rejects, so callers must catch it.
  const openFile = async (owner: string | undefined, file?: YmmDosya) => {
    if (!owner) return;
    const periods = await cache.fetchQuery(queryOf('periods.list', { companyId: owner }));
    actions.open(fileForm(owner, periods, file));
  };
  // Shared by the report button and the assessment note, so both speak of the same company; no
  // chosen company is sent as null.
  const params = { sirket: companyId ?? null };
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="YMM Dosyası"
        description="Beyannameye yazdığınız Ar-Ge, teknokent, patent ve ihracat tutarlarını modüllerin kayıtlı sonuçlarıyla ve dayanak belgeleriyle YMM incelemesine hazırlayın."
        actions={
          <RaporAlDugmesi
            code={YMM_NOTE_KODU}
            params={params}
            baslik="Denetim ve YMM dosyası raporu"
            disabledReason={reasonFor('export', 'tesvik')}
          />
        }
      />
      <GenelDegerlendirmeNotu code={YMM_NOTE_KODU} params={params} />
      <OkunanOzet query={query} onek="giris" kimlik="ymm-dosyasi" />
      <RecordSection
        module="tesvik"
        query={query}
        title="YMM dosyaları"
        storageKey="tesvik.ymm-dosyalari"
        data={view?.files}
        columns={COLUMNS}
        recordOf={({ file }) => file}
        onRowOpen={choose}
        toolbar={<ArchiveSwitch />}
        add={{
          label: 'Dosya ekle',
          disabledReason: companyReason,
          run: () => void openFile(companyId).catch(notifyError),
        }}
        empty="Bir hesap dönemi için dosya açıp beyannamedeki kalemleri ekleyin."
        rowActions={({ file }) => [
          {
            ...actions.formAction<FileRow>('Düzenle', file, () => fileForm(file.companyId, [], file)),
            // Must stay after the spread, since it replaces the handler that would open the form
            // with an empty period list. It uses the row's own company, as the scope may have
            // none.
            onSelect: () => void openFile(file.companyId, file).catch(notifyError),
          },
          actions.statusAction(file, 'dosya', file.title),
        ]}
      />
      {chosen && <FileDetail key={chosen.file.id} file={chosen.file} actions={actions} />}
      {view && <Notice>{view.disclaimer}</Notice>}
      {actions.dialogs}
    </div>
  );
}
