/*
 * Reads a trial balance from the source for a date range and compares it with one exported to
 * Excel. The preview and the comparison share the range, the entry rules and a single job, so
 * while one runs the other can't be started. The preview is drawn from its mutation's data,
 * whereas the comparison is copied into state after its job ends. A comparison with differences is
 * shown and reported as an error as well.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import type { ExcelVerification } from '#shared/contracts/kaynak/kesif.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { parseAccountingDatabaseName } from '#shared/kaynak/firms/database-names.ts';
import { fiscalYears } from '#shared/sirket/periods/fiscal-year.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { useAppContext } from '../../../app/context/app-context.ts';
import { FieldGrid } from '../baglanti/field-grid.tsx';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { useEntryRules } from '../senkron/entry-rules.tsx';
import { useKaynakJob } from '../use-kaynak-job.ts';
import { ComparisonView, PreviewView } from './trial-balance-views.tsx';

export function TrialBalancePanel({ source }: { source: DataSource }) {
  const job = useKaynakJob();
  const { period, periods } = useAppContext();
  // The year in the database name goes first, then that of the period in use, then the current
  // one. A source without a database name is parsed as an empty text.
  const year =
    parseAccountingDatabaseName(source.database ?? '').year ?? period?.year ?? new Date().getFullYear();
  // The period in use is taken only if its year matches. With a database of 2025 and a period of
  // 2026, the days come from the fiscal years worked out from the company's periods.
  const days = period?.year === year ? period : fiscalYears(periods).numberedFrom(year).yearOf(year);
  // Only the starting value: if the period in use changes while the panel stays open, the dates in
  // the fields don't follow.
  const [periodStart, setPeriodStart] = useState(days.startDate);
  const [periodEnd, setPeriodEnd] = useState(days.endDate);
  const entries = useEntryRules();
  // Held apart from the mutation's data so that a cancelled run leaves the previous comparison on
  // screen.
  const [comparison, setComparison] = useState<ExcelVerification>();
  const preview = useApiMutation('kaynak.mizanOnizle');
  const verification = useApiMutation('kaynak.excelDogrula');
  // Needed only for the note on the last comparison; until the list is loaded, or without a
  // matching profile, the note is simply absent.
  const profile = useApiQuery('kaynak.profiller', {}).data?.find(({ id }) => id === source.profileId);
  // Both jobs spread this one object, so a preview covers the same days and rules as the
  // comparison. The rules come last and would win over an equal key.
  const range = { sourceId: source.id, periodStart, periodEnd, ...entries.rules };

  // Has no error handling of its own; the button catches what it throws, including a failure of
  // the job.
  async function verify() {
    const answer = await job.run('excel', (jobId) => verification.mutateAsync({ ...range, jobId }));
    if (answer.status === 'iptal') return;
    // Set before the check below, because the error message refers to the table of differences,
    // which must be on screen by then.
    setComparison(answer.comparison);
    // A difference is an ordinary answer, not a failed call. Throwing it sends it through the same
    // notifyError as real failures and keeps the success message from being reached.
    if (!answer.comparison.summary.zero)
      throw new ZvError(
        'DOGRULAMA',
        'Excel mizanıyla fark var; profil doğrulanmadı. Fark tablosunu inceleyin.',
      );
    notifySuccess('Fark sıfır: profil doğrulandı. Zamanlanmış senkron açılabilir.');
  }

  return (
    <div className="grid gap-4 *:min-w-0">
      <Card
        title="Mizan ve doğrulama"
        description="Programdan aynı aralığın mizanını Excel olarak alın; hesap bazında fark sıfır çıkarsa eşleme doğrulanır."
      >
        <FieldGrid>
          <TextField label="Dönem başı" type="date" value={periodStart} onChange={setPeriodStart} />
          <TextField label="Dönem sonu" type="date" value={periodEnd} onChange={setPeriodEnd} />
          {entries.fields}
        </FieldGrid>
        <div className="flex flex-wrap items-center gap-2">
          <ActionButton permission="create" disabled={job.active} onClick={() => verify().catch(notifyError)}>
            Excel mizanıyla doğrula
          </ActionButton>
          <ActionButton
            permission="create"
            variant="outline"
            disabled={job.active}
            onClick={() =>
              job.run('mizan', (jobId) => preview.mutateAsync({ ...range, jobId })).catch(notifyError)
            }
          >
            Mizanı önizle
          </ActionButton>
          {profile?.verificationNote && (
            <span className="text-muted text-sm">Son karşılaştırma: {profile.verificationNote}</span>
          )}
        </div>
        <KaynakJobPanel jobId={job.jobId} active={job.active} title="Mizan okunuyor" />
      </Card>
      {comparison && <ComparisonView comparison={comparison} companyId={source.companyId} />}
      {preview.data && <PreviewView preview={preview.data} companyId={source.companyId} />}
    </div>
  );
}
