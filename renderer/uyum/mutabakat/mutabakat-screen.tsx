/*
 * Lets a user load invoice lists, match one against the ledgers and reopen saved results, for one
 * company at a time. Reconciliation owns what the tabs share: the picked file and the result on
 * show. A result comes either from MatchForm, with its request, or from a saved record; both go
 * into shown, which ResultView draws under the form. Uploading takes two steps: a mutation picks
 * and reads the file, then a drawer opened with its answer takes over.
 */
import { FileUpIcon } from 'lucide-react';
import { useState } from 'react';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { MUTABAKAT_SORUMLULUK } from '#shared/beyanname/mutabakat/matching/statuses.ts';
import type { MutabakatSecimi } from '#shared/contracts/beyanname/mutabakat.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useBaglam } from '../../app/context/screen-context.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { KayitliListeler } from '../../veri/efatura/kayitli-listeler.tsx';
import { YuklemeCekmecesi } from '../../veri/efatura/yukleme-cekmecesi.tsx';
import { MatchForm } from './match-form.tsx';
import { ResultView, type ShownResult } from './result-view.tsx';
import { SavedReconciliations } from './saved-reconciliations.tsx';
import { XmlDogrulamaUyarisi } from './xml/review-warning.tsx';
import { XmlSection } from './xml/xml-section.tsx';

const TITLE = 'Mutabakat';
const DESCRIPTION =
  'e-Fatura ve e-Arşiv listelerini muavinle belge belge eşleştirir, satış matrahını KDV beyanıyla karşılaştırır.';

const TABS = [
  { value: 'eslestirme', label: 'Eşleştirme' },
  { value: 'listeler', label: 'Fatura listeleri' },
  { value: 'xml', label: 'XML faturaları' },
  { value: 'kayitlar', label: 'Kayıtlı mutabakatlar' },
] as const;

/**
 * The key gives each company a fresh Reconciliation, so a picked file or a result of one company
 * can't appear under another.
 */
export function MutabakatPage() {
  const { companyId } = useBaglam();
  if (companyId) return <Reconciliation key={companyId} companyId={companyId} />;
  return (
    <div className="grid gap-3">
      <PageHeader title={TITLE} description={DESCRIPTION} />
      <ScopeNeeded description="Mutabakat tek şirket için yapılır. Üst çubuktan şirketi seçin." />
    </div>
  );
}

/**
 * The matching tab is merely hidden when another is open, while the other three are mounted on
 * opening and dropped on leaving. Their local state is therefore lost between visits.
 */
function Reconciliation({ companyId }: { companyId: string }) {
  const [tab, openTab] = useUrlTab('sekme', TABS);
  // Not null exactly while the upload drawer is open. The drawer is keyed by the token, so a newly
  // picked file starts it afresh.
  const [secim, setSecim] = useState<MutabakatSecimi | null>(null);
  // Holds a fresh result or a saved one, told apart by the presence of an id. Archiving a record
  // clears it only if the same id is on show: with record 7 open, archiving 8 leaves it, and a
  // result without an id stays too.
  const [shown, setShown] = useState<ShownResult | null>(null);
  const pick = useApiMutation('mutabakat.dosyaSec', {
    // Any status other than 'ok' leaves secim as it was, so no drawer opens.
    onSuccess: (answer) => answer.status === 'ok' && setSecim(answer),
    onError: notifyError,
  });
  // A function because the button is drawn in two places with different looks, in the header and
  // in the empty state. Both use the same mutation, so both are disabled while a file is being
  // read.
  const uploadButton = (variant: 'default' | 'outline') => (
    <ActionButton
      variant={variant}
      permission="import"
      module="uyum"
      disabled={pick.isPending}
      onClick={() => pick.mutate({ companyId })}
    >
      <FileUpIcon />
      {pick.isPending ? 'Dosya okunuyor…' : 'GİB listesi yükle'}
    </ActionButton>
  );
  // Shared by the matching form and the list tab, so a company without lists gets the same two
  // ways forward in either: upload a list or go to the XML invoices.
  const noList = (
    <EmptyState
      icon={FileUpIcon}
      title="Kayıtlı fatura listesi yok"
      description="GİB portalından indirdiğiniz listeyi yükleyin ya da XML faturalarınızdan liste oluşturun."
      action={
        <div className="flex justify-center gap-2">
          {uploadButton('default')}
          <ActionButton variant="outline" onClick={() => openTab('xml')}>
            XML faturalarına git
          </ActionButton>
        </div>
      }
    />
  );
  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeader title={TITLE} description={DESCRIPTION} actions={uploadButton('outline')} />
      <XmlDogrulamaUyarisi companyId={companyId} />
      <TabBar tabs={TABS} value={tab} onChange={openTab} />
      {/* What was typed and matched waits while another tab is looked at. */}
      <div className={tab === 'eslestirme' ? 'grid min-w-0 grid-cols-1 gap-3' : 'hidden'}>
        <MatchForm
          companyId={companyId}
          noList={noList}
          onMatched={(result, request) => setShown({ result, request })}
        />
        {shown && <ResultView companyId={companyId} shown={shown} onSaved={setShown} />}
      </div>
      {tab === 'listeler' && <KayitliListeler companyId={companyId} whenNone={noList} />}
      {tab === 'xml' && <XmlSection companyId={companyId} />}
      {tab === 'kayitlar' && (
        <SavedReconciliations
          companyId={companyId}
          onOpen={(saved) => {
            // Takes the place of whatever was on show, including a result that hasn't been saved.
            setShown(saved);
            // Needed because ResultView sits in the matching tab; without the switch the opened
            // record would stay hidden.
            openTab('eslestirme');
          }}
          onArchived={(id) => setShown((last) => (last && 'id' in last && last.id === id ? null : last))}
        />
      )}
      <Disclaimer text={MUTABAKAT_SORUMLULUK} />
      {secim && (
        <YuklemeCekmecesi
          key={secim.token}
          companyId={companyId}
          secim={secim}
          onClose={() => setSecim(null)}
        />
      )}
    </div>
  );
}
