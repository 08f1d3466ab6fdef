/*
 * Carries an import of old data from the chosen file to the stored report, above a table of
 * earlier imports. Without an opened backup the wizard stands at its first step and shows the file
 * choice; with one, Import takes over for the companies and the preview. Import owns the options,
 * which both the preview and the final mutation receive. After a successful run the backup is
 * closed and its report opens in the same dialog that a table row opens.
 */
import { useState } from 'react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { ReasonDialog } from '#kit/record/reason-dialog.tsx';
import { ImportWizard } from '#kit/steps/import-wizard.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { PASSWORD_MIN_LENGTH } from '#shared/access/sign-in.ts';
import type {
  LegacyCompanyTarget,
  LegacyImportOptions,
  StoredLegacyReport,
} from '#shared/contracts/yedek/aktarim.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { CompaniesStep } from './companies-step.tsx';
import { FileStep } from './file-step.tsx';
import { PreviewStep } from './preview-step.tsx';
import { ReportDialog } from './report-view.tsx';
import { type OpenedLegacyBackup, useLegacyBackup } from './use-legacy-backup.ts';

/**
 * The position in this list is the step number: 0 is drawn by the screen itself, 1 and 2 by
 * Import.
 */
const STEPS = ['Dosya', 'Şirketler', 'Önizleme'];

/**
 * Builds a column for one of the totals, so that the four count columns differ only in key and
 * header.
 */
const figure = (
  id: 'created' | 'updated' | 'existing' | 'failed',
  header: string,
): DataColumn<StoredLegacyReport> => ({
  id,
  header,
  // The column's value stays a number and only the cell shows formatted text; as text, "10" would
  // come before "9".
  accessorFn: ({ totals }) => totals[id],
  cell: ({ totals }) => formatInteger(totals[id]),
  meta: { align: 'right' },
});

const REPORT_COLUMNS: readonly DataColumn<StoredLegacyReport>[] = [
  { id: 'at', header: 'Tarih', accessorFn: ({ at }) => at, cell: ({ at }) => formatDateTime(at) },
  { id: 'by', header: 'Aktaran', accessorFn: ({ by }) => by },
  { id: 'file', header: 'Dosya', accessorFn: ({ fileName }) => fileName },
  figure('created', 'Yeni'),
  figure('updated', 'Güncellenen'),
  figure('existing', 'Zaten var'),
  figure('failed', 'Alınamayan'),
];

export function LegacyImportScreen() {
  // Holds the report of the import just made or of the row that was opened; null keeps the dialog
  // shut.
  const [report, setReport] = useState<StoredLegacyReport | null>(null);
  const reports = useApiQuery('aktarim.raporlar', {});
  const file = useLegacyBackup();
  return (
    <div className="grid max-w-6xl gap-5">
      <PageHeader
        title="Eski Veri Aktarımı"
        description="Eski Orvane programının yedeğindeki kayıtları şirketlerinize aktarır. Aynı yedeği yeniden aktarmak kayıtları çoğaltmaz."
      />
      {file.backup ? (
        <Import
          key={file.backup.fileToken}
          backup={file.backup}
          onRestart={file.close}
          onApplied={(applied) => {
            // Closing the backup takes Import off the screen and brings the file step back. The
            // report is kept by the screen, outside Import, so its dialog outlives that change.
            file.close();
            setReport(applied);
          }}
        />
      ) : (
        <ImportWizard
          steps={STEPS}
          step={0}
          onStepChange={() => {}}
          nextDisabledReason="Önce eski programın yedeğini seçin."
          onApply={() => {}}
          applying={false}
        >
          <FileStep file={file} />
        </ImportWizard>
      )}
      <DataTable
        caption="Yapılan aktarımlar"
        data={reports.data}
        columns={REPORT_COLUMNS}
        getRowId={({ id }) => id}
        loading={reports.isPending}
        error={reports.error}
        onRetry={reports.refetch}
        maxHeight="18rem"
        exportable={false}
        onRowOpen={(chosen) => setReport(chosen)}
        emptyState={<EmptyState compact title="Henüz aktarım yapılmadı" />}
      />
      <ReportDialog report={report} onClose={() => setReport(null)} />
    </div>
  );
}

interface ImportProps {
  backup: OpenedLegacyBackup;
  /**
   * Called when the wizard goes back to the file step; the opened backup is given up with it.
   */
  onRestart(): void;
  onApplied(report: StoredLegacyReport): void;
}

/** From the opened backup to its records in place. */
function Import({ backup, onRestart, onApplied }: ImportProps) {
  const { fileToken, fileName, summary } = backup;
  // Starts at 1 because the file step is already done. Going back to 0 isn't stored here but calls
  // onRestart, which unmounts this component and drops the choices made so far.
  const [step, setStep] = useState(1);
  const [confirming, setConfirming] = useState(false);
  // Worked out once, on mount: a company with a suggested match starts as matched, the others as
  // skipped. The screen keys this component by the file token, so another backup gets starting
  // choices of its own rather than those of the last one.
  const [options, setOptions] = useState<LegacyImportOptions>(() => ({
    conflict: 'atla',
    banks: {},
    users: { import: false },
    companies: Object.fromEntries(
      summary.companies.map(({ name, suggestedCompanyId }) => [
        name,
        suggestedCompanyId ? { mode: 'mevcut', companyId: suggestedCompanyId } : { mode: 'atla' },
      ]),
    ),
  }));
  // Targets with the mode "yeni" open companies, so the cached company list is out of date after a
  // run.
  const apply = useApiMutation('aktarim.uygula', {
    invalidate: ['companies.list'],
    // Only rows that were written count as transferred: 120 created and 30 updated give 150, while
    // the existing and failed ones are left to the report.
    onSuccess: ({ report }) => {
      notifySuccess(`${formatInteger(report.totals.created + report.totals.updated)} kayıt aktarıldı.`);
      onApplied(report);
    },
    onError: notifyError,
  });
  // Serves both the check that holds the wizard back and the summary, where two chosen out of five
  // companies read "2 / 5".
  const targets = Object.values(options.companies);
  return (
    <>
      <ImportWizard
        steps={STEPS}
        step={step}
        onStepChange={(next) => (next === 0 ? onRestart() : setStep(next))}
        nextDisabledReason={missingChoice(targets, options.users)}
        onApply={() => setConfirming(true)}
        applying={apply.isPending}
        summary={
          <dl className="grid gap-2 text-sm [&_dt]:text-muted">
            <div>
              <dt>Dosya</dt>
              <dd className="wrap-anywhere">{fileName}</dd>
            </div>
            <div>
              <dt>Yedeğin tarihi</dt>
              <dd>{formatDateTime(summary.createdAt)}</dd>
            </div>
            <div>
              <dt>İçindeki kayıtlar</dt>
              <dd>{formatInteger(summary.totalRows)}</dd>
            </div>
            <div>
              <dt>Aktarılacak şirketler</dt>
              <dd>
                {targets.filter(({ mode }) => mode !== 'atla').length} / {targets.length}
              </dd>
            </div>
          </dl>
        }
      >
        {step === 1 ? (
          <CompaniesStep summary={summary} options={options} onChange={setOptions} />
        ) : (
          <PreviewStep fileToken={fileToken} options={options} />
        )}
      </ImportWizard>
      <ReasonDialog
        open={confirming}
        onOpenChange={setConfirming}
        title="Kayıtlar aktarılsın mı?"
        description="Önce şimdiki verinin güvenlik kopyası alınır; isterseniz sonra onu geri yüklersiniz."
        confirmLabel="Aktar"
        confirmPhrase="AKTAR"
        onConfirm={async (reason) => {
          // The onError above has already told the user about a failure, so the rejection is
          // swallowed here. That lets the next line close the dialog in either case, and after a
          // failure the step and options are still there for another try.
          await apply.mutateAsync({ fileToken, options, reason, confirm: 'AKTAR' }).catch(() => {});
          setConfirming(false);
        }}
      />
    </>
  );
}

/**
 * Gives the first reason why the wizard can't go on, or null if nothing is missing. The order
 * decides which message is seen: the password first, then the lack of any target, then incomplete
 * new companies.
 */
function missingChoice(
  targets: readonly LegacyCompanyTarget[],
  users: LegacyImportOptions['users'],
): string | null {
  // The length matters only if accounts are to be opened; without the import flag there is no
  // password to measure.
  if (users.import && users.temporaryPassword.length < PASSWORD_MIN_LENGTH)
    return `Yeni hesaplar için en az ${PASSWORD_MIN_LENGTH} karakterlik bir geçici parola yazın.`;
  // This also holds for an empty list, so a backup without companies is stopped here too.
  if (targets.every(({ mode }) => mode === 'atla')) return 'En az bir şirketin nereye aktarılacağını seçin.';
  // Trimmed for the test alone: a code of only spaces counts as missing, but the options keep the
  // text as it was typed. One incomplete new company is enough to hold back the whole import;
  // skipped and matched ones aren't looked at.
  return targets.some((target) => target.mode === 'yeni' && !(target.code.trim() && target.name.trim()))
    ? 'Açılacak şirketlerin kodunu ve unvanını yazın.'
    : null;
}
