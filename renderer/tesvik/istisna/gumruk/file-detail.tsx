/*
 * Renders one customs file: a back button, a heading with two status badges and an edit button,
 * then its sections, either behind tabs or stacked on one page. The detail query decides whether
 * anything beyond an error or a loading line appears, while the list and context queries only
 * supply choices to the edit form. Once loaded, the detail is bundled with its query, the record
 * actions and the blocking reason into one object, which is handed to the renderer of each visible
 * section. The open section and the layout come in as props, so the parent holds that state.
 */
import { ArrowLeftIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { RecordActions } from '#kit/record/use-record-actions.tsx';
import { WizardModeBar } from '#kit/wizard/wizard-mode-bar.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { IstisnaTarget } from '#shared/tesvik/istisna/catalogue.ts';
import { DOCUMENT_STATE_LABELS } from '#shared/tesvik/istisna/gumruk/evaluation.ts';
import { GUMRUK_FILE_STATUS_LABELS } from '#shared/tesvik/istisna/gumruk/vocabulary.ts';
import { DocumentSection, StagesSection, TaxesSection } from './evaluation-sections.tsx';
import { fileForm } from './forms.ts';
import { ItemsSection } from './items-section.tsx';
import { blockedReason, type OpenGumrukFile } from './open-file.ts';
import { DeclarationsSection, EventsSection } from './records-sections.tsx';
import { DOCUMENT_STATE_TONES, GUMRUK_BOLUMLERI, type GumrukBolumu, gumrukBolumGorunur } from './sections.ts';

interface Props {
  companyId: string;
  fileId: string;
  bolum: GumrukBolumu;
  onBolumChange(bolum: GumrukBolumu): void;
  tekSayfa: boolean;
  onTekSayfaChange(tekSayfa: boolean): void;
  onClose(): void;
  actions: RecordActions<IstisnaTarget>;
}

/**
 * The record is keyed by the section type, so a section added to that type fails type checking
 * until it has a renderer here. Sections that only show results take a part of the detail; the
 * ones that hold records take the whole open file, because they also need its actions and its
 * blocking reason.
 */
const CONTENT: Readonly<Record<GumrukBolumu, (open: OpenGumrukFile) => ReactNode>> = {
  asamalar: ({ detail }) => <StagesSection evaluation={detail.evaluation} />,
  kalemler: (open) => <ItemsSection open={open} />,
  beyannameler: (open) => <DeclarationsSection open={open} />,
  olaylar: (open) => <EventsSection open={open} />,
  vergiler: ({ detail }) => <TaxesSection evaluation={detail.evaluation} />,
  belge: ({ detail }) => <DocumentSection {...detail} />,
};

/** One file: its road, its records and what they come to. */
export function FileDetail({
  companyId,
  fileId,
  bolum,
  onBolumChange,
  tekSayfa,
  onTekSayfaChange,
  onClose,
  actions,
}: Props) {
  const query = useApiQuery('istisna.gumrukDetay', { companyId, fileId });
  // Read for the document types and approver roles of the edit form. The page doesn't wait for it:
  // until it arrives, a click on the edit button does nothing.
  const { data: list } = useApiQuery('istisna.gumrukDosyalari', { companyId });
  const { data: context } = useApiQuery('istisna.baglam', { companyId });
  const detail = query.data;
  const back = (
    <Button variant="ghost" size="sm" onClick={onClose}>
      <ArrowLeftIcon />
      Bütün dosyalar
    </Button>
  );
  // The error is tested before the missing detail, because a failed first load has no detail
  // either and would otherwise stay on the loading line. The back button is kept here so the user
  // can still leave.
  if (query.error)
    return (
      <div className="grid justify-items-start gap-3">
        {back}
        <QueryErrorNotice error={query.error} what="Gümrük dosyası" onRetry={() => void query.refetch()} />
      </div>
    );
  if (!detail) return <p className="text-muted text-sm">Gümrük dosyası yükleniyor…</p>;
  const { file, headline, evaluation } = detail;
  // The blocking reason is worked out once, so the sections agree on it. It is a text for an
  // archived, closed or cancelled file and null for one that takes changes.
  const open: OpenGumrukFile = { companyId, detail, query, actions, blocked: blockedReason(file) };
  const sections = GUMRUK_BOLUMLERI.filter(({ value }) => gumrukBolumGorunur(value, bolum, tekSayfa));
  const content = sections.map(({ value }) => (
    <div key={value} data-gumruk-bolum={value} className="grid grid-cols-1 gap-4">
      {CONTENT[value](open)}
    </div>
  ));
  // The edit button is disabled for an archived file only. A closed or cancelled file can still
  // open the form, since its status is one of the fields there.
  return (
    <div className="grid grid-cols-1 gap-4">
      <div className="flex flex-wrap items-center gap-3">
        {back}
        <h2 className="font-semibold text-base">
          {file.code} · {file.title}
        </h2>
        <StatusBadge label={GUMRUK_FILE_STATUS_LABELS[file.fileStatus]} />
        <StatusBadge
          label={DOCUMENT_STATE_LABELS[evaluation.document.state]}
          tone={DOCUMENT_STATE_TONES[evaluation.document.state]}
        />
        <ActionButton
          className="ml-auto"
          variant="outline"
          size="sm"
          permission="edit"
          module="tesvik"
          disabledReason={file.status === 'arsiv' ? 'Dosya arşivde; önce yeniden etkinleştirin.' : null}
          onClick={() => list && actions.open(fileForm(companyId, list, context?.projects ?? [], file))}
        >
          Düzenle
        </ActionButton>
      </div>
      <WizardModeBar
        quick={tekSayfa}
        quickHint="Bütün bölümler tek sayfada."
        onQuickChange={onTekSayfaChange}
        stepper={<p className="font-medium">{headline}</p>}
      />
      {tekSayfa ? (
        <div className="grid grid-cols-1 gap-8">{content}</div>
      ) : (
        <TabBar tabs={GUMRUK_BOLUMLERI} value={bolum} onChange={onBolumChange}>
          {content}
        </TabBar>
      )}
    </div>
  );
}
