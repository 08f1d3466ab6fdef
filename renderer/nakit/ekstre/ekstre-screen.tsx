/*
 * Switches between a company's statement list, its classification rules and the detail of one
 * statement, and hosts the upload wizard in a dialog. The tab and the opened statement live in the
 * URL, so they can be linked to, while only the dialog's open state is local. An import ends by
 * closing the dialog and writing the new statement's id to the URL, which makes the detail appear.
 */
import { FileUpIcon } from 'lucide-react';
import { useState } from 'react';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { useUrlFilters } from '#renderer/app/context/url-filters.ts';
import { useUrlTab } from '#renderer/app/context/url-tab.ts';
import { EKSTRE_REPORT_CODE } from '#shared/nakit/report-codes.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { EkstreWizard } from './import/ekstre-wizard.tsx';
import { RuleList } from './rules/rule-list.tsx';
import { ekstreKuralOzetiOlustur } from './rules/rule-texts.ts';
import { StatementDetail } from './statement-detail.tsx';
import { StatementList } from './statement-list.tsx';

const TABS = [
  { value: 'ekstreler', label: 'Ekstreler' },
  { value: 'kurallar', label: 'Sınıflandırma kuralları' },
] as const;

export function EkstrePage() {
  const { companyId, createReason } = useNakitScope();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const [filters, setFilters] = useUrlFilters();
  const [importing, setImporting] = useState(false);
  const showsRules = tab === 'kurallar' && companyId !== undefined;
  // Rules are fetched only while their tab is selected and a company is known. The fallback id
  // merely satisfies the input type, because the query is disabled without a company.
  const rules = useApiQuery('statementRules.list', { companyId: companyId ?? '' }, { enabled: showsRules });
  // Called without an id it closes the detail, as the back button does. It drops `sekme` as well
  // and adds a history entry instead of replacing the current one, so the browser's Back returns
  // to the previous view.
  const open = (ekstre?: string) => setFilters({ ...filters, sekme: undefined, ekstre }, { replace: false });
  // A URL filter isn't necessarily a string, so other shapes count as no statement opened.
  const opened = typeof filters.ekstre === 'string' ? filters.ekstre : undefined;
  const showImported = (id: string) => {
    setImporting(false);
    open(id);
  };
  // One element used in two places: the page header and the statement list.
  const importButton = (
    <ActionButton
      permission="import"
      module="nakit"
      disabledReason={createReason}
      onClick={() => setImporting(true)}
    >
      <FileUpIcon />
      Ekstre yükle
    </ActionButton>
  );

  // An opened statement comes first, so a link to it works even without a chosen company. The key
  // remounts the detail when the id changes, which resets its local state. This is called as a
  // plain function, because a component defined inside the page would be remounted on each render.
  function body() {
    if (opened) return <StatementDetail key={opened} id={opened} onBack={() => open()} />;
    if (!companyId)
      return (
        <ScopeNeeded description="Ekstreler ve kurallar şirket şirket tutulur; üst çubuktan şirketi seçin." />
      );
    return (
      <TabBar tabs={TABS} value={tab} onChange={setTab}>
        {showsRules ? (
          <RuleList companyId={companyId} query={rules} />
        ) : (
          <StatementList companyId={companyId} onOpen={open} importButton={importButton} />
        )}
      </TabBar>
    );
  }
  return (
    <div className="grid grid-cols-1 gap-5">
      <PageHeader
        title="Ekstre ve Mutabakat"
        description="Banka hareketlerini taksit, çek ve beklenen kalemlerle eşleştirin; nakit akış sınıflarını düzenleyin."
        actions={
          <>
            {companyId && opened && (
              <RaporAlDugmesi
                code={EKSTRE_REPORT_CODE}
                baslik="Ekstre ve mutabakat raporu"
                params={{ sirket: companyId, ekstre: opened }}
              />
            )}
            {importButton}
          </>
        }
        ozet={showsRules && rules.data ? { girdi: ekstreKuralOzetiOlustur(rules.data) } : undefined}
      />
      {body()}
      <WideDialog
        dirty={false}
        open={importing}
        onOpenChange={setImporting}
        title="Ekstre yükle"
        width={1280}
      >
        {companyId && <EkstreWizard companyId={companyId} onImported={showImported} />}
      </WideDialog>
    </div>
  );
}
