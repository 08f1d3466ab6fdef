/*
 * Draws the common frame around an audit screen: header, run and history pickers, error notices,
 * notes on the result and the disclaimer. The scope hook supplies the company, run, period and
 * saved record, and one query turns them into the overview. That overview is handed with the scope
 * to the caller's two render functions, so neither runs before it has arrived. Choosing another
 * run or saved record changes the scope, which changes the query and so the content.
 */
import type { ReactNode } from 'react';
import { Notice } from '#kit/fields/notice.tsx';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { AuditOverview } from '#shared/contracts/denetim/audit-risk.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { LoadingContent } from '../../../analiz/frame/analysis-page.tsx';
import { YeniMizanRozeti } from '../../../analiz/frame/new-draft-badge.tsx';
import { runOptions } from '../../../analiz/frame/run-selection.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { ScopeNeeded } from '../../../app/context/scope-needed.tsx';
import { AuditDisclaimer } from './parts.tsx';
import { type AuditScope, useAuditScope } from './scope.ts';

/**
 * `actions` and `children` are functions rather than nodes because they need the loaded overview.
 * They are called during the shell's own render, so they must not use hooks: the calls are skipped
 * while there is no data.
 */
interface Props {
  title: string;
  description: string;
  actions(scope: AuditScope, overview: AuditOverview): ReactNode;
  children(scope: AuditScope, overview: AuditOverview): ReactNode;
}

/** The frame of the tabs that show the audit result, live or as it was saved. */
export function DenetimShell({ title, description, actions, children }: Props) {
  const scope = useAuditScope();
  // `ready` is false without a company and while the run list loads. Asking earlier would request
  // a result with a null run that is replaced a moment later.
  const { target, kayitId, ready, selection } = scope;
  const {
    data: overview,
    error,
    refetch,
  } = useApiQuery('denetim.ozet', { ...target, kayitId }, { enabled: ready });
  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeader
        title={title}
        description={description}
        helpTopic={null}
        actions={overview && actions(scope, overview)}
        choice={ready && <Choices scope={scope} />}
      />
      {!target.companyId && (
        <ScopeNeeded description="Denetim riski tek şirket için hesaplanır. Üst çubuktan şirketi seçin." />
      )}
      <QueryErrorNotice error={selection.error} what="Çalıştırma listesi" onRetry={selection.retry} />
      <QueryErrorNotice error={error} what="Denetim riski" onRetry={() => void refetch()} />
      {target.companyId && !overview && !error && <LoadingContent />}
      {selection.run && !kayitId && (
        <YeniMizanRozeti companyId={selection.run.companyId} periodId={selection.run.periodId} />
      )}
      {overview && <Notes overview={overview} />}
      {overview && children(scope, overview)}
      <AuditDisclaimer />
    </div>
  );
}

/**
 * Offers the live runs and the saved records of the company. The run picker shows only while no
 * record is open, since a record is identified by its own id; the history picker stays, as its
 * empty choice leads back to the live result.
 */
function Choices({ scope: { target, selection, kayitId, setKayitId } }: { scope: AuditScope }) {
  const { data: saved = [] } = useApiQuery('denetim.gecmis', { companyId: target.companyId });
  // Parts that don't apply come out falsy and are filtered away before joining. A record with a
  // VDK score of 62, no GİB score and no freeze reads as date · VDK 62 · analysis label.
  const options = saved.map(({ id, createdAt, analysisLabel, frozen, vdkScore, gibScore }) => ({
    value: id,
    label: [
      formatDateTime(createdAt),
      vdkScore && `VDK ${formatInteger(vdkScore)}`,
      gibScore && `GİB ${formatInteger(gibScore)}`,
      frozen && 'donduruldu',
      analysisLabel,
    ]
      .filter(Boolean)
      .join(' · '),
  }));
  return (
    <div className="flex flex-wrap gap-2">
      {selection.run && !kayitId && (
        <div className="w-68">
          <OptionSelect
            id="denetim-calistirmasi"
            label="Analiz çalıştırması"
            size="sm"
            value={selection.run.id}
            onChange={selection.setRunId}
            options={runOptions(selection.runs)}
          />
        </div>
      )}
      <div className="w-96">
        <OptionSelect
          id="denetim-gecmisi"
          label="Geçmiş"
          size="sm"
          value={kayitId ?? ''}
          onChange={setKayitId}
          options={options}
          emptyLabel="Canlı hesap"
        />
      </div>
    </div>
  );
}

/**
 * The notices are independent of each other but for one pair: the one about a missing run gives
 * way when the result carries an applicability note, which is then shown in its place. The freeze
 * notice depends on the opened record, so the live result has none.
 */
function Notes({ overview: { calistirmaYok, record, freshness, result } }: { overview: AuditOverview }) {
  return (
    <>
      {calistirmaYok && !result.applicability && (
        <Notice>
          {calistirmaYok.neden} Mizana dayanmayan senaryolar yine de hesaplanır.{' '}
          <Button variant="link" onClick={() => openScreen('/veri/belge-yukle')}>
            Belge yükle
          </Button>
        </Notice>
      )}
      {record?.frozen && (
        <Notice>{`${formatDateTime(record.frozenAt)} tarihinde ${record.frozenByName} dondurdu. Gerekçe: ${record.frozenReason}`}</Notice>
      )}
      {freshness.note && (
        <Notice tone="warning" collapsible>
          {freshness.note}
        </Notice>
      )}
      {result.applicability && (
        <Notice collapsible>{`${result.applicability.note} ${result.applicability.text}`}</Notice>
      )}
    </>
  );
}
