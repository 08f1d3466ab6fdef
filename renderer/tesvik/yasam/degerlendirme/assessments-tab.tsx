/*
 * Switches between a table of saved assessments and the wizard. A saved assessment is opened
 * through its id in the address filters, while a new one lives only in the `begun` state, possibly
 * started from answers handed over by another screen. The two are merged into `opened`, where the
 * saved one wins, and the table appears when neither is present. Finishing the wizard clears both
 * sources.
 */
import { PlusIcon } from 'lucide-react';
import { useEffect, useState } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { RECORD_STATUS_LABELS } from '#kit/record/record-section.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import {
  type YasamDegerlendirmesi,
  yasamAssessmentStatus,
} from '#shared/contracts/tesvik/yatirim/yasam-records.ts';
import type { YasamDongusu, YasamOzeti } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { TESVIK_ASSESSMENTS_REPORT_CODE } from '#shared/tesvik/veri/report-code.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { useUrlFilters } from '../../../app/context/url-filters.ts';
import { useTesvikScope } from '../../kit/scope.ts';
import { useStatusActions } from '../../kit/status-actions.ts';
import type { CertificateChoice } from './definition.ts';
import { handAnswersOn, handedAnswers } from './handed-answers.ts';
import type { AssessmentOrigin } from './reading.ts';
import { AssessmentWizardView } from './wizard.tsx';

const of = columnsOf<YasamDegerlendirmesi>();
/**
 * The place column prefers the typed province and district, joined as 'Hatay / Kumlu' or whichever
 * is present; only without them does it fall back to the region set by hand, such as '4. bölge'.
 * An unverified NACE code is shown with a note, so it is not taken for a confirmed one.
 */
const COLUMNS = [
  of.text('Değerlendirme', ({ title }) => title, { wrap: true }),
  of.text('Yer', ({ province, district, manualRegion }) =>
    province || district
      ? [province, district].filter(Boolean).join(' / ')
      : manualRegion
        ? `${manualRegion}. bölge`
        : null,
  ),
  of.money('Sabit yatırım', ({ investmentMinor }) => investmentMinor),
  of.text(
    'NACE',
    ({ naceCode, naceVerified }) => naceCode && (naceVerified ? naceCode : `${naceCode} (doğrulanmadı)`),
  ),
  of.date('Başvuru', ({ applicationDate }) => applicationDate),
  of.text('Teşvik belgesi', ({ certificateNo }) => certificateNo),
];
const COMPANY = of.text('Şirket', ({ companyName }) => companyName);
const STATUS = of.status(RECORD_STATUS_LABELS, ({ status }) => status, 'Kayıt');

/** The company's own certificates; an assessment keeps its certificate after that was archived. */
function certificatesFor(
  cards: YasamOzeti['cards'],
  companyId: string,
  saved: YasamDegerlendirmesi | undefined,
): CertificateChoice[] {
  // Cards may belong to several companies, and the wizard should offer only those of the company
  // being assessed.
  const own: CertificateChoice[] = cards.filter((card) => card.companyId === companyId);
  const { certificateId, certificateNo } = saved ?? {};
  const isKnown = own.some((certificate) => certificate.certificateId === certificateId);
  // Adds the linked certificate when it is not among the cards, so the wizard's list still
  // contains the saved value. The first test matters: with no linked certificate `isKnown` is
  // false as well, and nothing may be added.
  return certificateId && !isKnown
    ? [...own, { certificateId, certificateNo: certificateNo ?? 'Arşivdeki belge' }]
    : own;
}

interface Props {
  cards: YasamOzeti['cards'];
  /** The chosen certificate. */
  certificate: YasamDongusu['certificate'] | undefined;
}

/** The saved assessments, or the wizard over one of them. */
export function AssessmentsTab({ cards, certificate }: Props) {
  // `companyId` is undefined when no single company is chosen; the table then gains a company
  // column and `companyReason` is given to the button for a new assessment.
  const { companyId, companyReason } = useTesvikScope();
  const { reasonFor } = usePermission();
  const [filters, setFilters] = useUrlFilters();
  /** A new assessment; a saved one stands in the address. */
  const [begun, setBegun] = useState<(AssessmentOrigin & { companyId: string }) | null>(() => {
    // Read in the state initialiser, so it happens during the first render, before the effect
    // below passes null. Without a company the answers do not open the wizard, since a new
    // assessment needs an owner.
    const answers = handedAnswers();
    return answers && companyId ? { companyId, answers } : null;
  });
  // Runs once after mounting. It must stay an effect: run during rendering, it could come before
  // the answers were read.
  useEffect(() => handAnswersOn(null), []);
  const includeArchived = filters.arsiv === true;
  // Both values are part of the request, so changing the company or the archive switch asks for
  // another list.
  const query = useApiQuery('tesvikYasam.assessments', { companyId, includeArchived });
  // Supplies the archive and reactivate entries of each row as well as the dialog that goes with
  // them, which is why `status.dialog` must be rendered beside the table.
  const status = useStatusActions(
    yasamAssessmentStatus,
    [
      ['arsiv', 'Arşive al'],
      ['aktif', 'Yeniden etkinleştir'],
    ],
    ({ title }: YasamDegerlendirmesi, next) => ({
      title: next === 'arsiv' ? 'Değerlendirmeyi arşive al' : 'Değerlendirmeyi yeniden etkinleştir',
      description: `"${title}" silinmez; gerekçe sürüm geçmişine yazılır.`,
      confirmLabel: next === 'arsiv' ? 'Arşive al' : 'Etkinleştir',
      success: next === 'arsiv' ? 'Değerlendirme arşive alındı.' : 'Değerlendirme yeniden etkinleştirildi.',
    }),
  );
  // Only writes the id to the address, keeping the other filters; the next line then finds the row
  // and opens the wizard.
  const edit = ({ id }: YasamDegerlendirmesi) => setFilters({ ...filters, degerlendirme: id });
  // Searched in the loaded rows, so the table stays until the data arrives. An archived or absent
  // id opens nothing.
  const saved = query.data?.find(({ id, status }) => id === filters.degerlendirme && status === 'aktif');
  // Another company in the top bar puts aside what was begun for the last one.
  const current = companyId === undefined || begun?.companyId === companyId ? begun : null;
  // For a saved assessment the company comes from the record itself, so it can be opened with no
  // company chosen.
  const opened = saved ? { companyId: saved.companyId, saved } : current;

  // Returns only after all hooks have run, as React requires the same hooks on each render. The
  // `key` combines the company with the assessment or certificate id, so moving to another one
  // mounts a fresh wizard instead of keeping the previous one's state.
  if (opened)
    return (
      <AssessmentWizardView
        key={`${opened.companyId} ${saved?.id ?? begun?.certificate?.id}`}
        {...opened}
        certificates={certificatesFor(cards, opened.companyId, saved)}
        onDone={() => {
          // Both sources must be emptied: if only the address were cleared, an assessment begun
          // earlier would come back through `current`.
          setBegun(null);
          setFilters({ ...filters, degerlendirme: undefined });
        }}
      />
    );
  // The optional columns appear only when rows can differ in them: the company when none is
  // chosen, the status when archived rows are included.
  const columns = [...(companyId ? [] : [COMPANY]), ...COLUMNS, ...(includeArchived ? [STATUS] : [])];
  // A missing edit permission is explained before the archived state, because `??` takes the first
  // reason. The button for the chosen certificate takes the company from that certificate, so
  // unlike the general one it also works with no company chosen. The company ids for the export
  // pass through a `Set`, so three rows of one company give one id, and data not yet loaded gives
  // an empty list.
  return (
    <>
      <DataTable
        {...tabloDurumu(query)}
        storageKey="tesvik.degerlendirmeler"
        data={query.data}
        columns={columns}
        getRowId={({ id }) => id}
        exportTitle="Yatırım değerlendirmeleri"
        exportCompanyIds={[...new Set(query.data?.map((row) => row.companyId))]}
        onRowOpen={edit}
        rowActions={(row) => [
          {
            label: 'Aç ve düzenle',
            disabledReason:
              reasonFor('edit', 'tesvik') ??
              (row.status === 'arsiv' ? 'Arşivdeki değerlendirme önce yeniden etkinleştirilmelidir.' : null),
            onSelect: edit,
          },
          ...status.actionsOf(row),
        ]}
        actions={
          <>
            <ActionButton
              permission="create"
              module="tesvik"
              disabledReason={companyReason}
              onClick={() => companyId && setBegun({ companyId })}
            >
              <PlusIcon />
              Yeni değerlendirme
            </ActionButton>
            {certificate && (
              <ActionButton
                variant="outline"
                permission="create"
                module="tesvik"
                onClick={() => setBegun({ companyId: certificate.companyId, certificate })}
              >
                {certificate.certificateNo} için değerlendirme
              </ActionButton>
            )}
            <RaporAlDugmesi
              code={TESVIK_ASSESSMENTS_REPORT_CODE}
              baslik="Kayıtlı teşvik değerlendirmeleri"
              params={{ sirket: companyId ?? null }}
              disabledReason={reasonFor('export', 'tesvik')}
            />
          </>
        }
        toolbar={
          <ArchiveToggle checked={includeArchived} onChange={(arsiv) => setFilters({ ...filters, arsiv })} />
        }
        emptyState={
          <EmptyState
            compact
            title="Henüz değerlendirme yok"
            description="Planladığınız yatırımı kaydedin; beş programa uygunluğunu görün, belge çıkınca belgeye bağlayın."
          />
        }
      />
      {status.dialog}
    </>
  );
}
