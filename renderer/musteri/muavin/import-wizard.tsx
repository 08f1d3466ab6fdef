/*
 * Leads the user from a picked file to a saved ledger import in four steps: file, mapping, preview
 * and confirmation. Picking a file yields the upload and a suggested layout; these, with kind and
 * currency, form one request that serves both the preview query and the final import. A step can
 * be left only when hindrance returns null. Consent to doubts and warnings is stored as the
 * preview object it was given for, so it lapses when another preview takes its place. LedgerFlow
 * wraps the wizard for a file picked beforehand and then shows a closing screen.
 */
import { useState } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { CheckField, SelectField } from '#kit/fields/controlled-fields.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { NAMED_CURRENCIES } from '#kit/form/currency-options.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { FileStep } from '#kit/steps/file-step.tsx';
import { ImportWizard } from '#kit/steps/import-wizard.tsx';
import { DOUBTED, ListDoubts } from '#kit/steps/list-doubts.tsx';
import { SummaryList } from '#kit/steps/summary-list.tsx';
import { useOnOpening } from '#kit/steps/use-on-opening.ts';
import {
  detectLedgerLayout,
  LEDGER_KIND_LABELS,
  needsCodeColumn,
  validateLedgerMapping,
} from '#shared/belge/muavin/layout.ts';
import type { LedgerBatch, LedgerUpload } from '#shared/contracts/musteri/ledgers.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { labelOptions } from '#shared/text/options.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { FinishedUpload } from '../../veri/belge-yukle/finished-upload.tsx';
import type { BelgeAkisiProps } from '../../veri/belge-yukle/flows.tsx';
import { AccessGate, Loading } from '../common/access-gate.tsx';
import { NoteLines } from '../common/actions.tsx';
import { type LedgerLayout, type LedgerPreview, MappingStep, PreviewStep } from './import-steps.tsx';
import { Controls } from './ledger-choice.tsx';

const STEPS = ['Dosya', 'Eşleme', 'Önizleme', 'Onay'];
/**
 * These are positions in STEPS, so both lists must keep the same order. The order also matters in
 * itself: step >= PREVIEW is meant to cover the confirmation step too.
 */
const [FILE, MAPPING, PREVIEW, CONFIRM] = [0, 1, 2, 3];
/**
 * Starting layout, and also the base under each new suggestion, so that nothing of the previous
 * file's layout survives.
 */
const BLANK: LedgerLayout = { sheetIndex: 0, headerRow: 0, mapping: {}, amountSide: 'borc' };

interface Props {
  companyId: string;
  onFinish(): void;
  /** The file waits in the main process: it is read without a dialog. */
  filePicked?: boolean;
}

/** On the upload screen, where the file was picked. */
export function LedgerFlow({ companyId, onFinish, onAnaliz }: BelgeAkisiProps) {
  // Once set, the wizard is replaced by the closing screen, and the caller's onFinish is passed on
  // to that screen instead of being called when the import ends.
  const [finished, setFinished] = useState(false);
  const finish = () => {
    setFinished(true);
    onAnaliz?.();
  };
  if (!finished)
    return (
      <AccessGate>
        <LedgerImportWizard companyId={companyId} onFinish={finish} filePicked />
      </AccessGate>
    );
  return (
    <FinishedUpload
      title="Liste yüklendi"
      result={{ label: 'Cari yaşlandırmayı aç', path: '/musteri/cari-yaslandirma' }}
      onFinish={onFinish}
    />
  );
}

export function LedgerImportWizard({ companyId, onFinish, filePicked = false }: Props) {
  const [step, setStep] = useState(FILE);
  const [kind, setKind] = useState<LedgerBatch['kind']>('muavin');
  const [currency, setCurrency] = useState('TRY');
  const [upload, setUpload] = useState<LedgerUpload | null>(null);
  const [layout, setLayout] = useState(BLANK);
  /** The preview whose warnings the user has seen: another file or layout asks again. */
  const [acknowledged, setAcknowledged] = useState<LedgerPreview>();

  /** The preview whose lines the user trusts more than the file's own sums. */
  const [trusted, setTrusted] = useState<LedgerPreview>();

  // Rebuilt on each render from the current choices, so the import sends the same values the
  // preview was read with.
  const request = { companyId, kind, currency, fileId: upload?.fileId ?? '', ...layout };
  // Nothing is read while the user is still choosing columns; the query starts at the preview step
  // and stays enabled on confirmation. The infinite staleTime keeps a finished preview from being
  // refetched as stale, which would risk a new object and, with it, the loss of the consent tied
  // to the old one.
  const previewing = useApiQuery('musteri.ledgerPreview', request, {
    enabled: step >= PREVIEW,
    staleTime: Infinity,
  });
  const preview = previewing.data;
  // Shared by the file button and the opening call below.
  const pick = useApiMutation('musteri.ledgerUpload', {
    onSuccess(picked) {
      // When no file was chosen, the earlier upload and layout stay as they were.
      if (picked.status !== 'ok') return notifyInfo('Dosya seçilmedi.');
      setUpload(picked);
      // The suggestion overrides only the fields it carries; the rest return to their BLANK
      // values, including a side chosen for the previous file.
      setLayout({ ...BLANK, ...picked.suggestion });
    },
    onError: notifyError,
  });
  // With a waiting file the pick runs without a click, so it goes out with the initial kind and
  // currency, 'muavin' and 'TRY'.
  useOnOpening(() => filePicked && pick.mutate({ companyId, kind, currency }));
  // A failed import only shows the error: step, layout and consent are kept, so the user can try
  // again from the same place.
  const apply = useApiMutation('musteri.ledgerImport', {
    onSuccess({ fileName, rowCount }) {
      notifySuccess(`Yükleme tamamlandı: ${fileName} · ${formatInteger(rowCount)} satır.`);
      onFinish();
    },
    onError: notifyError,
  });
  // Skipped lines count as a warning even when the warnings list is empty: 3 skipped and no
  // warnings still asks for the check mark.
  const warns = Boolean(preview?.skippedCount || preview?.warnings.length);

  const head = upload?.sheets[layout.sheetIndex]?.head ?? [];
  // Whether a code column is required depends on the kind, the sheet's rows and the current
  // mapping, so it is worked out again on each render.
  const requireCode = needsCodeColumn(kind, head, layout.mapping);

  /** A list may have its amounts in two currencies. */
  function chooseCurrency(chosen: string): void {
    setCurrency(chosen);
    // Detection gets the chosen value directly, because the currency state still holds the old one
    // until the next render. If no layout is found the current one stays; if one is found, the
    // sheet and amount side are still kept.
    const found = detectLedgerLayout(head, chosen);
    if (found) setLayout({ ...layout, headerRow: found.headerRow, mapping: found.mapping });
  }

  // Gives the reason the user can't go on, or null when the way is free. The checks run from the
  // most basic to the last, and each relies on those before it: the later ones read preview, which
  // exists only once loading has ended well.
  function hindrance(): string | null {
    if (step === FILE) return upload ? null : 'Önce bir dosya seçin.';
    // Only the first problem is shown; the next appears once that one is solved.
    if (step === MAPPING) return validateLedgerMapping(layout.mapping, { requireCode })[0] ?? null;
    // Must come before the test for a missing preview, or a file still being read would be
    // reported as a failed one.
    if (previewing.isLoading) return 'Dosya okunuyor…';
    if (!preview) return 'Önizleme hazırlanamadı; eşlemeyi kontrol edin.';
    // An empty result stops the user at the preview step, which is why that step shows the
    // warnings itself when lineCount is 0.
    if (!preview.lineCount) return 'Dosyadan hiç hareket satırı okunamadı.';
    // Doubts and warnings block only the confirmation step, where their controls are. With both
    // present, the doubts are asked about first.
    if (step === CONFIRM && preview.doubts.length && trusted !== preview) return DOUBTED;
    return step === CONFIRM && warns && acknowledged !== preview ? 'Uyarıları gördüğünüzü onaylayın.' : null;
  }

  return (
    <ImportWizard
      steps={STEPS}
      step={step}
      onStepChange={setStep}
      nextDisabledReason={hindrance()}
      applying={apply.isPending}
      applyLabel="Yükle"
      onApply={() => upload && apply.mutate({ ...request, acceptDoubts: trusted === preview })}
      summary={
        <SummaryList
          items={{
            Tür: LEDGER_KIND_LABELS[kind],
            Dosya: upload?.fileName,
            'Para birimi': currency,
            'Okunan satır': preview && formatInteger(preview.lineCount),
          }}
        />
      }
    >
      {step === FILE && (
        <div className="grid gap-4">
          <Controls>
            <SelectField
              className="w-60"
              label="Dosyanın türü"
              options={labelOptions(LEDGER_KIND_LABELS)}
              value={kind}
              onChange={(value) => setKind(value === 'fatura' ? 'fatura' : 'muavin')}
            />
            <SelectField
              className="w-60"
              label="Para birimi"
              options={NAMED_CURRENCIES}
              value={currency}
              onChange={chooseCurrency}
            />
          </Controls>
          <FileStep
            module="musteri"
            file={upload}
            content={`${upload?.sheets.length} sayfa`}
            picking={pick.isPending}
            onPick={() => pick.mutate({ companyId, kind, currency })}
            help="Her satırında tarih ve tutar olan bir Excel ya da CSV dosyası seçin. Muavinde hesap ya da cari kodu da bulunmalıdır: her satırda ya da hareketlerin üstündeki başlıkta."
            note="Hareketler son adımı onaylayana kadar kaydedilmez."
          />
        </div>
      )}
      {step === MAPPING && upload && (
        <MappingStep upload={upload} currency={currency} layout={layout} onChange={setLayout} />
      )}
      {step === PREVIEW && (
        <div className="grid min-w-0 gap-3">
          <QueryErrorNotice error={previewing.error} what="Önizleme" onRetry={previewing.refetch} />
          {previewing.isLoading && <Loading />}
          {preview && <PreviewStep preview={preview} currency={currency} />}
          {preview?.lineCount === 0 && <NoteLines notes={preview.warnings} />}
        </div>
      )}
      {step === CONFIRM && preview && (
        <div className="grid gap-4">
          <FactList
            items={{
              Kapsam: `${formatDate(preview.periodStart)} – ${formatDate(preview.periodEnd)}`,
              'Borç toplamı': formatMoneyMinor(preview.totalDebitMinor, currency),
              'Alacak toplamı': formatMoneyMinor(preview.totalCreditMinor, currency),
              'Atlanan satır': formatInteger(preview.skippedCount),
            }}
          />
          <ListDoubts
            doubts={preview.doubts}
            trusted={trusted === preview}
            onTrust={(trusts) => setTrusted(trusts ? preview : undefined)}
          />
          <BulletList
            items={preview.warnings}
            emptyText={
              preview.skippedCount
                ? 'Atlananlar toplam satırları ya da tutarı olmayan satırlardır.'
                : 'Dosya uyarısız okundu.'
            }
          />
          {warns && (
            <CheckField
              label="Uyarıları ve atlanan satırları gördüm"
              checked={acknowledged === preview}
              onChange={(seen) => setAcknowledged(seen ? preview : undefined)}
            />
          )}
        </div>
      )}
    </ImportWizard>
  );
}
