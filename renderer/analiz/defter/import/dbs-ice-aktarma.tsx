/*
 * Leads the user from a picked file through mapping and preview to the import into one period's
 * book. The file's token, the mapping and the entries left out form the input of the preview
 * query, and the same input is what gets applied, so the import rests on what was shown. Changing
 * how the list is read clears the entries left out. Consent to repeats and trust in the sums are
 * tied to one preview object and lapse as soon as another takes its place.
 */
import { useState } from 'react';
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { ImportWizard } from '#kit/steps/import-wizard.tsx';
import { DOUBTED, ListDoubts } from '#kit/steps/list-doubts.tsx';
import { SummaryList } from '#kit/steps/summary-list.tsx';
import { validateBookImportMapping } from '#shared/analiz/defter/import/headings/layout.ts';
import type { PickedBookFile } from '#shared/contracts/analiz/defter-ice-aktar.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { asksForConfirmation } from '#shared/errors/confirmation.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';

import type { Choices } from './choices.ts';
import { ColumnChoices } from './column-choices.tsx';
import { DuplicatesStep, type RepeatChoice } from './duplicates-step.tsx';
import { doubtsWithAnswers, type Settled } from './left-out.ts';
import { MappingStep } from './mapping-step.tsx';
import { NewSellers } from './new-sellers.tsx';
import { PreviewStep } from './preview-step.tsx';
import { ProgramKesfi } from './program-kesfi.tsx';
import { useColumnChoice } from './use-column-choice.ts';

const STEPS = ['Dosya', 'Eşleme', 'Önizleme', 'Tekrarlar ve uygulama'];
/**
 * Positions in STEPS, so both lines must keep the same order; the preview query also relies on
 * later steps having higher numbers.
 */
const [FILE, MAPPING, PREVIEW, DUPLICATES] = [0, 1, 2, 3];

interface Props {
  companyId: string;
  periodId: string;
  /** The file waits in the main process: no dialog is needed to read it. */
  filePicked?: boolean;
  /**
   * Called after any successful import, even one that created no entries.
   */
  onImported(): void;
}

/** Brings the tax authority's list of income and expenses into the book. */
export function DbsIceAktarma({ companyId, periodId, filePicked = false, onImported }: Props) {
  const place = { companyId, periodId };
  const [step, setStep] = useState(FILE);
  const [file, setFile] = useState<PickedBookFile | null>(null);
  const [choices, setChoices] = useState<Choices>({
    sheetIndex: 0,
    headerRow: 0,
    mapping: {},
    defaultKind: '',
  });
  /** What the user says of repeated entries, and of which preview: another mapping asks again. */
  const [answer, setAnswer] = useState<{ of: OperationOutput<'defter.onizle'>; choice: RepeatChoice }>();
  /** What the user trusts more than the file's own sums. */
  const [trusted, setTrusted] = useState<OperationOutput<'defter.onizle'>>();
  /** Under which tokens the program has read the file: another for each choice of its columns. */
  const [tokens, setTokens] = useState<readonly string[]>([]);
  // Answers to the preview's questions, each with the entries it leaves out.
  const [settled, setSettled] = useState<Settled[]>([]);
  /** The entries of new sellers that don't count. */
  const [ofSellers, setOfSellers] = useState<readonly string[]>([]);
  // Part of the preview's input, so switching it asks for a new preview without touching the
  // mapping or the answers.
  const [asksAgain, setAsksAgain] = useState(false);
  // What decides how the list is read. An unset kind is sent as null, and the empty token is never
  // queried because the query is off without a file.
  const read = { ...place, ...choices, defaultKind: choices.defaultKind || null, token: file?.token ?? '' };
  // An entry can be left out by an answer and by its seller at once, and the set keeps it single:
  // a, b from answers and b, c from sellers give a, b, c.
  const leftOut = [...new Set([...settled.flatMap((one) => one.leftOut), ...ofSellers])];
  // The fields of read must come first here, since the comparison in placeholderData looks for
  // them as the beginning of this object.
  const input = { ...read, leftOut, asksAgain };
  const preview = useApiQuery('defter.onizle', input, {
    enabled: file !== null && step >= PREVIEW,
    // The questions stay in sight while one is answered.
    placeholderData: (last, lastQuery) => {
      // The last query is compared as text, which finds the token or the input wherever they stand
      // in its key.
      const asked = JSON.stringify(lastQuery?.queryKey ?? '');
      // True if the last preview was asked under an earlier token of this same file, that is,
      // before its columns were chosen anew.
      const isReread = tokens.some((token) => token !== file?.token && asked.includes(token));
      // Cutting the closing brace makes read a prefix: {"a":1 is found in {"a":1,"leftOut":[]}. So
      // the old preview stays in sight when just the entries left out or asksAgain changed, and
      // disappears when the mapping did.
      return isReread || asked.includes(JSON.stringify(read).slice(0, -1)) ? last : undefined;
    },
  });

  /** Read otherwise, the list has other entries. */
  const takeAll = () => {
    setSettled([]);
    setOfSellers([]);
  };
  // Used by the mapping step and for a newly picked file; entries left out under the former
  // reading would not fit the new one.
  const choose = (chosen: Choices) => {
    setChoices(chosen);
    takeAll();
  };
  // The new token joins the earlier ones instead of replacing them, which is how the old preview
  // is recognised and kept until the new one arrives. The suggestion is laid over the present
  // choices, so fields it doesn't name stay.
  const ofColumns = useColumnChoice(file, (reread) => {
    setFile(reread);
    setTokens((known) => [...known, reread.token]);
    setChoices((known) => ({ ...known, ...reread.suggestion }));
    takeAll();
  });
  const pick = useApiMutation('defter.dosyaSec', {
    onSuccess(picked) {
      // Closing the dialog without a file leaves an earlier file and its answers untouched.
      if (picked.status !== 'ok') return notifyInfo('Dosya seçilmedi.');
      setFile(picked);
      // Starts the list over, so that the preview of a former file isn't taken for an earlier
      // reading of this one.
      setTokens([picked.token]);
      ofColumns.forget();
      // The defaults come first and the file's suggestion overrides them, so nothing of the
      // previous file's mapping is carried over.
      choose({ sheetIndex: 0, headerRow: 0, mapping: {}, defaultKind: '', ...picked.suggestion });
      setAnswer(undefined);
      setAsksAgain(false);
    },
    onError: notifyError,
  });
  const apply = useApiMutation('defter.iceAktar', {
    // Nothing created still counts as success. Zero skipped rows are not mentioned: 12 and 0 name
    // the 12 entries alone, 12 and 3 add the 3 rows.
    onSuccess({ created, skipped }) {
      notifySuccess(
        created
          ? `${created} defter kaydı içe aktarıldı${skipped ? `; ${skipped} satır atlandı` : ''}.`
          : 'Eklenecek kayıt yoktu; yanıtlarınız sonraki ay için saklandı.',
      );
      setStep(FILE);
      setFile(null);
      onImported();
    },
    onError(error) {
      // The import found something that needs consent. The user is taken to the last step and the
      // preview is fetched again; if that brings a new object, earlier consent and trust no longer
      // match it and must be given again.
      if (asksForConfirmation(error)) {
        setStep(DUPLICATES);
        void preview.refetch();
      }
      notifyError(error);
    },
  });

  // Compared by identity, so an answer given for another preview counts as none.
  const choice = answer && answer.of === preview.data ? answer.choice : null;
  // The reason why the user can't go on, or null if he can. The checks run from the file towards
  // the last step and the first hit wins, so each may rely on the ones before it.
  const blocked = (): string | null => {
    if (!file) return 'Önce bir dosya seçin.';
    if (step === FILE) return null;
    // Takes the first error alone; an empty list gives null.
    const [mappingError = null] = validateBookImportMapping(choices.mapping, input.defaultKind);
    if (step === MAPPING || mappingError) return mappingError;
    if (preview.error) return 'Önizleme hazırlanamadı; dosyayı yeniden seçin.';
    // A placeholder answers the former input, so going on with it would confirm entries that are
    // about to change.
    if (!preview.data || preview.isPlaceholderData) return 'Önizleme hazırlanıyor.';
    // An empty preview stops the wizard only if isCounted is false as well.
    if (!preview.data.entryCount && !preview.data.isCounted)
      return 'İçe aktarılacak geçerli kayıt yok; eşlemeyi ve dönemi kontrol edin.';
    if (preview.data.doubts.length && trusted !== preview.data)
      // The book may have changed since he answered.
      return step === DUPLICATES ? 'Yeni bir soru var: Geri’ye basıp önizlemede yanıtlayın.' : DOUBTED;
    // Repeats need an answer on the last step, where they are shown; the preview lets them pass.
    return step === DUPLICATES && preview.data.duplicates.length && !choice
      ? 'Tekrarların ne olacağını yukarıda seçin ya da dosyayı düzeltin.'
      : null;
  };

  // The choice becomes two flags that are never both true: "hepsi" accepts the repeats, "yeni"
  // asks for new entries alone, and null sets neither. acceptDoubts also checks that there is
  // data, because with no preview and nothing trusted both sides would be undefined and therefore
  // equal.
  return (
    <div className="grid gap-4">
      <ImportWizard
        steps={STEPS}
        takesFocus={filePicked}
        step={step}
        onStepChange={setStep}
        nextDisabledReason={blocked()}
        applying={apply.isPending}
        onApply={() =>
          apply.mutate({
            ...input,
            acceptDuplicates: choice === 'hepsi',
            onlyNew: choice === 'yeni',
            acceptDoubts: preview.data !== undefined && trusted === preview.data,
          })
        }
        summary={
          file && (
            <SummaryList
              items={{
                Dosya: file.fileName,
                'Okunabilen kayıt': preview.data && formatInteger(preview.data.entryCount),
              }}
            />
          )
        }
      >
        {step === FILE && (
          <div className="grid justify-items-start gap-3">
            <p className="max-w-prose text-muted">
              Defter-Beyan Sistemi’nin gelir ya da gider listesi, fatura ve Z raporu listeleri, banka ekstresi
              ve kendi tuttuğunuz tablolar okunur (Excel, CSV ya da TXT).
            </p>
            <ActionButton
              permission="import"
              module="analiz"
              variant={file ? 'outline' : 'default'}
              disabled={pick.isPending}
              onClick={() => pick.mutate(place)}
            >
              {pick.isPending
                ? 'Dosya okunuyor…'
                : filePicked && pick.isIdle
                  ? 'Seçtiğim dosyayı oku'
                  : 'Dosya seç'}
            </ActionButton>
            {file && <p className="break-all font-medium">{file.fileName}</p>}
          </div>
        )}
        {step === MAPPING && file && <MappingStep file={file} choices={choices} onChange={choose} />}
        {step === PREVIEW && (
          <div className="grid gap-4">
            <ListDoubts
              doubts={doubtsWithAnswers(
                preview.data?.doubts ?? [],
                settled,
                !preview.isPlaceholderData,
                setSettled,
              )}
              trusted={trusted === preview.data}
              onTrust={(trusts) => setTrusted(trusts ? preview.data : undefined)}
            />
            {preview.data && (
              <ColumnChoices
                preview={preview.data}
                chosen={ofColumns.chosen}
                isReread={ofColumns.isPending || preview.isPlaceholderData}
                onChoose={(columns) =>
                  void ofColumns.choose({ ...place, sheetIndex: choices.sheetIndex, columns })
                }
              />
            )}
            <NewSellers
              sellers={preview.data?.newSellers ?? []}
              leftOut={ofSellers}
              onLeaveOut={setOfSellers}
            />
            {(asksAgain || (preview.data?.leftOutAgain ?? 0) > 0) && (
              <CheckField
                label="Önceki aylarda almadıklarımı yeniden sor"
                checked={asksAgain}
                onChange={setAsksAgain}
              />
            )}
            <PreviewStep preview={preview} />
          </div>
        )}
        {step === DUPLICATES && preview.data && (
          <DuplicatesStep
            duplicates={preview.data.duplicates}
            entryCount={preview.data.entryCount}
            choice={choice}
            onChoose={(chosen) => setAnswer({ of: preview.data, choice: chosen })}
          />
        )}
      </ImportWizard>
      <ProgramKesfi companyId={companyId} />
    </div>
  );
}
