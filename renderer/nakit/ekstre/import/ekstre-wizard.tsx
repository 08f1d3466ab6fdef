/*
 * Imports a bank statement in five steps: file, account, preview, checks and apply. Picking a file
 * yields a session whose token, together with the account, the day tolerance and the chosen
 * reading, forms one input used for both the preview and the final import. The main process does
 * the reading and matching, while the component holds the choices and decides whether the next
 * step is allowed. On success the caller gets the new statement's id and decides where to go.
 */
import { useNavigate } from '@tanstack/react-router';
import { useState } from 'react';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { FileStep } from '#kit/steps/file-step.tsx';
import { ImportWizard } from '#kit/steps/import-wizard.tsx';
import { SummaryList } from '#kit/steps/summary-list.tsx';
import { useOnOpening } from '#kit/steps/use-on-opening.ts';
import { usePickedFile } from '#kit/steps/use-picked-file.ts';
import { call } from '#renderer/app/api/call.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import {
  type PickedStatement,
  type StatementPreview,
  TOLERANCE_MESSAGE,
  toleranceSchema,
} from '#shared/contracts/nakit/statements.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS } from '#shared/nakit/ekstre/limits.ts';
import { STATEMENT_FORMAT_LABELS } from '#shared/nakit/ekstre/vocabulary.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { AddAccount } from '../../../banka/bankalar/add-account.tsx';
import { Facts } from '../../../banka/frame/facts.tsx';
import { Warnings } from '../../../banka/ice-aktarma/steps.tsx';
import type { BelgeAkisiProps } from '../../../veri/belge-yukle/flows.tsx';
import { useAccountByEnd, useAccountOptions } from '../accounts.ts';
import { periodText } from '../texts.ts';
import { PreviewTable } from './preview-table.tsx';

/**
 * The order matters beyond the labels: `reasons` is indexed by step, and the preview's error and
 * loading states appear from index 2 on. A new or moved step has to be reflected in both.
 */
const STEPS = ['Dosya', 'Hesap', 'Önizleme', 'Kontrol', 'Uygula'] as const;

interface Props {
  companyId: string;
  onImported(statementId: string): void;
  /** The file waits in the main process: it is read without a dialog. */
  filePicked?: boolean;
}

/**
 * Derives nearly everything from the file session, the user's choices and the preview query on
 * each render, so a changed choice can't leave a stale copy behind.
 */
export function EkstreWizard({ companyId, onImported, filePicked = false }: Props) {
  // The first callback opens a file and the second closes a session by its token.
  const { session, picking, pick } = usePickedFile<PickedStatement>(
    () => call('statementImport.open', {}),
    (token) => call('statementImport.close', { token }),
  );
  const [step, setStep] = useState(0);
  // Undefined means the user hasn't chosen yet, which leaves room for the account suggested by the
  // file.
  const [chosenAccount, setAccount] = useState<string>();
  // Kept as text so that a half-typed or cleared field stays as typed; it is parsed below.
  const [tolerance, setTolerance] = useState(String(STATEMENT_MATCH_TOLERANCE_DAYS.value));
  // Index into the preview's `choices`. Undefined leaves the reading to the main process, which
  // reports the one it used, or null when it couldn't decide.
  const [reading, setReading] = useState<number>();
  const accounts = useAccountOptions(companyId);
  const accountByEnd = useAccountByEnd(companyId);
  // The user's choice wins, then the single active account whose IBAN ends as the file says. If
  // two accounts share that ending, none is suggested and the user has to pick.
  const bankAccountId = chosenAccount ?? accountByEnd(session?.accountEnd ?? null) ?? '';
  // Cancelling the pick keeps the current file and choices. A new file clears the account and the
  // reading, since both belonged to the previous file, while the tolerance is kept.
  async function read() {
    const picked = await pick();
    if (!picked) return;
    setReading(undefined);
    setAccount(undefined);
  }
  // With `filePicked` the waiting file is read as soon as the wizard opens; otherwise nothing
  // happens until the user presses the pick button.
  useOnOpening(() => filePicked && read());
  // A blank field is passed on as text, because `Number('')` would turn it into a tolerance of 0
  // days. For " 3 " the trimmed text is non-empty, so the schema gets the number 3. A rejected
  // value gives undefined and with it the error message.
  const toleranceDays = toleranceSchema.safeParse(tolerance.trim() && Number(tolerance)).data;
  const toleranceError = toleranceDays === undefined ? TOLERANCE_MESSAGE : null;
  // Preview and apply share this object, so what is saved is computed from the same choices the
  // user has just seen.
  const input = { companyId, token: session?.token ?? '', bankAccountId, toleranceDays, reading };
  const at = STEPS[step];
  // Not requested in the first two steps, where the file, account or tolerance may still be
  // missing.
  const query = useApiQuery('statementImport.preview', input, {
    enabled: at === 'Önizleme' || at === 'Kontrol',
  });
  // Data from an earlier success may remain beside an error, so an error hides it and blocks the
  // steps that need a preview.
  const preview = query.error ? undefined : query.data;
  // The file can be read in several ways and none is settled. Until the user picks one, the table
  // stays hidden and the step can't be left.
  const isUnclear = preview !== undefined && preview.choices.length > 0 && preview.reading === null;
  const apply = useApiMutation('statementImport.apply', {
    onError: notifyError,
    onSuccess({ statementId, lineCount, matched, unmatched }) {
      notifySuccess(
        `Ekstre yüklendi: ${formatInteger(lineCount)} satır, ${formatInteger(matched)} otomatik eşleşme, ${formatInteger(unmatched)} eşleşmemiş satır.`,
      );
      onImported(statementId);
    },
  });
  // One entry for each of the first four steps, saying why the next step is closed; false, null or
  // undefined means it is open. At index 1, for example, a missing account is reported first and a
  // tolerance error only once an account is set. The last step has no entry, so the lookup gives
  // undefined and applying isn't held back here.
  const reasons = [
    session
      ? session.duplicate && 'Bu ekstre daha önce yüklenmiş; aynı içerik ikinci kez yüklenemez.'
      : 'Önce bir ekstre dosyası seçin.',
    bankAccountId ? toleranceError : 'Ekstrenin ait olduğu banka hesabını seçin.',
    query.isPending
      ? 'Önizleme hazırlanıyor.'
      : preview
        ? isUnclear && 'Hangi hareketlerin okunacağını seçin.'
        : 'Önizleme alınamadı.',
    preview ? preview.blockers.length > 0 && 'Yüklemeyi engelleyen sorunları giderin.' : 'Önizleme yok.',
  ];
  // Set when the same content was imported before. It supplies the details of the warning, and the
  // first entry of `reasons` stops the wizard on it.
  const earlier = session?.duplicate;
  // The period and line count come from the file session, so they are known before any preview.
  // The account label stays undefined until the id matches one of the options.
  const summary = {
    Dosya: session?.fileName,
    Dönem: session && periodText(session),
    Hareket: session && formatInteger(session.lineCount),
    Hesap: accounts.find(({ value }) => value === bankAccountId)?.label,
  };
  return (
    <ImportWizard
      steps={STEPS}
      step={step}
      onStepChange={setStep}
      nextDisabledReason={reasons[step] || null}
      onApply={() => apply.mutate(input)}
      applying={apply.isPending}
      summary={session ? <SummaryList items={summary} /> : undefined}
    >
      <div className="grid grid-cols-1 gap-4">
        {at === 'Dosya' && (
          <FileStep
            help="İnternet şubesinden indirdiğiniz, tek bir hesaba ait hareket dökümünü seçin."
            module="nakit"
            file={session}
            content={session ? STATEMENT_FORMAT_LABELS[session.format] : ''}
            picking={picking}
            onPick={() => void read()}
            note="Dosya yalnız bu bilgisayarda okunur. Excel, CSV ve MT940 kullanılabilir; PDF ekstreler okunamaz."
          >
            {earlier && (
              <Notice tone="warning">{`Önceki yükleme: ${formatDateTime(earlier.importedAt)} · ${earlier.accountLabel} · ${earlier.fileName}`}</Notice>
            )}
          </FileStep>
        )}
        {at === 'Hesap' && (
          <div className="grid max-w-md gap-4">
            {!accounts.length && (
              <Notice tone="warning">Şirketin banka hesabı yok; önce ekstrenin hesabını ekleyin.</Notice>
            )}
            <SelectField
              required
              label="Banka hesabı"
              emptyLabel="Hesap seçin"
              options={accounts}
              value={bankAccountId}
              onChange={setAccount}
            />
            <AddAccount companyId={companyId} ibanEnd={session?.accountEnd} onAdded={setAccount} />
            <TextField
              numeric
              label="Tarih toleransı (gün)"
              hint="Tutarı tutan kayıt, vadesi hareketten en çok bu kadar uzaksa eşleşir."
              error={toleranceError}
              value={tolerance}
              onChange={setTolerance}
            />
          </div>
        )}
        {step > 1 && query.error && (
          <QueryErrorNotice what="Önizleme" error={query.error} onRetry={query.refetch} />
        )}
        {step > 1 && query.isPending && <Skeleton className="h-40" />}
        {at === 'Önizleme' && preview && preview.choices.length > 0 && (
          <SelectField
            required
            label="Okunacak hareketler"
            hint="Dosya birden fazla yolla okunabiliyor. Toplamları bankanızdaki toplamlarla karşılaştırıp doğru olanı seçin."
            emptyLabel="Seçin"
            options={preview.choices.map((label, index) => ({ value: String(index), label }))}
            value={String(preview.reading ?? '')}
            onChange={(value) => setReading(value ? Number(value) : undefined)}
          />
        )}
        {at === 'Önizleme' && preview && !isUnclear && <PreviewTable lines={preview.lines} />}
        {at === 'Kontrol' && preview && <Checks preview={preview} />}
        {at === 'Uygula' && (
          <p className="text-sm">
            Ekstre, hareketleri ve otomatik eşleşmeleriyle kaydedilecek. Hiçbir taksit, çek ya da kalem
            kendiliğinden kapanmaz; önerileri satır satır siz uygularsınız.
          </p>
        )}
      </div>
    </ImportWizard>
  );
}

/**
 * Shows the preview's findings before saving. Blockers are only displayed here; it is `reasons`
 * that keeps the wizard from moving on. The automatic matches are the lines that have a candidate,
 * and overlapping statements are listed by their periods.
 */
function Checks({ preview }: { preview: StatementPreview }) {
  const { blockers, warnings, overlaps, lines, currency, openingMinor, closingMinor } = preview;
  return (
    <>
      <Warnings tone="danger" texts={blockers} />
      <Warnings texts={warnings} />
      <Facts
        items={{
          'Açılış bakiyesi': formatMoneyMinor(openingMinor, currency),
          'Kapanış bakiyesi': formatMoneyMinor(closingMinor, currency),
          'Otomatik eşleşen': formatInteger(lines.filter(({ match }) => match.candidate).length),
          'Çakışan ekstreler': overlaps.map(periodText).join(', ') || 'Yok',
        }}
      />
    </>
  );
}

/** On the upload screen; the imported statement opens where its lines are worked on. */
export function EkstreAkisi({ companyId }: BelgeAkisiProps) {
  // Puts the new id in the `ekstre` search parameter, which `EkstrePage` reads to open the
  // statement's detail.
  const navigate = useNavigate();
  return (
    <EkstreWizard
      companyId={companyId}
      filePicked
      onImported={(ekstre) => navigate({ to: '/nakit/ekstre', search: { ekstre } })}
    />
  );
}
