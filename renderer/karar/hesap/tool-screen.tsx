/*
 * Runs a calculator page for a given kind, from typed values to a shown, saved or printed result.
 * HesapSayfasi reads the address, loads a saved record if one is named and mounts Calculator with
 * it. Calculator takes its fields and texts from HESAP_TOOLS, turns values into a request, calls
 * the procedure for the kind and keeps the answer with the values and request behind it. That
 * bundle lets the page tell when the form has moved on, and lets saving and printing use the input
 * that was calculated.
 */
import { FileText, Save } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { type FieldErrorMap, fieldErrorsOf } from '#kit/fields/field-conversion.ts';
import { todayLocal } from '#kit/fields/today.ts';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { call } from '#renderer/app/api/call.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { useUrlFilters } from '#renderer/app/context/url-filters.ts';
import type { Calculation } from '#shared/contracts/karar/hesap.ts';
import { HESAP_TOOL_PROCEDURES, type HesapKind } from '#shared/karar/hesap/kinds.ts';
import type { HesapSonuc } from '#shared/karar/hesap/result.ts';
import { formatDate } from '#shared/text/dates.ts';
import { Notice } from '../form/fields.tsx';
import { SaveDrawer } from '../form/save-drawer.tsx';
import { useKararScope } from '../form/scope.ts';
import { EE_RELATIONS } from './araclar/ee-catalog.ts';
import { HESAP_TOOLS } from './araclar/tools.ts';
import type { FormValues, HesapToolConfig } from './form/config.ts';
import { HesapForm } from './form/hesap-form.tsx';
import { type FormRequest, requestOf, valuesFromInput } from './form/request.ts';
import { INDEPENDENT } from './kayitlar/saved.ts';
import { SnapshotsCard } from './kayitlar/snapshots-card.tsx';
import { ChequePicker } from './paneller/cheque-picker.tsx';
import { CreditTrialTransfer } from './paneller/credit-trial-transfer.tsx';
import { ExplainerPanel } from './paneller/explainer-panel.tsx';
import {
  EngineeringRelation,
  LegalRateHelp,
  QuickConverterNote,
  RelatedScreenNotice,
} from './paneller/notices.tsx';
import { OfferExport, OfferImport, TEKLIF_KARSILASTIRMA_YOLU } from './paneller/offer-transfers.tsx';
import { ResultDetails, ResultFigures } from './sonuc/result-view.tsx';
import { useSheetPdf } from './use-sheet-pdf.ts';
import { Workbench } from './workbench.tsx';

interface Shown {
  data: HesapSonuc;
  /** The form's values when it was calculated. */
  key: string;
  /**
   * Saving and printing send this request, not the form's current values, so later edits do not
   * slip in under a result they did not produce.
   */
  request: FormRequest;
  /**
   * Present when the result was opened from a record or has just been saved; a new calculation
   * drops it.
   */
  saved?: Calculation;
}

/**
 * Extra notice at the foot of the page, by kind; kinds without an entry show none. The generated
 * entries are spread last, so a kind listed both above and in EE_RELATIONS would show the
 * engineering notice.
 */
const ASIDES: Readonly<Partial<Record<HesapKind, ReactNode>>> = {
  yasal_oran: <LegalRateHelp />,
  kur: <QuickConverterNote />,
  kredi_karsilastirma: (
    <RelatedScreenNotice
      screen="Teklif Karşılaştırma"
      text="Bankaların teklifleri orada şirket kaydı olarak saklanır."
      to={TEKLIF_KARSILASTIRMA_YOLU}
      module="banka"
    />
  ),
  ...Object.fromEntries(
    Object.entries(EE_RELATIONS).map(([kind, relation]) => [
      kind,
      <EngineeringRelation key={kind} relation={relation} />,
    ]),
  ),
};

/**
 * Gives a blank form without a record. With one, the form is filled from the saved input even if
 * its result is null; then shown is null and the page asks for a new calculation.
 */
function startOf(
  config: HesapToolConfig,
  saved: Calculation | undefined,
): { values: FormValues; shown: Shown | null } {
  if (!saved) return { values: config.initial(), shown: null };
  const { kind, input, result } = saved;
  // The tool's initial values go in as well, as the base the saved input is laid over.
  const values = valuesFromInput(config.items, input, config.initial());
  // The key is taken from the restored values, so a freshly opened record does not count as stale.
  return {
    values,
    shown: result && { data: result, key: JSON.stringify(values), request: { kind, input }, saved },
  };
}

function Calculator({ kind, opened, notice }: { kind: HesapKind; opened?: Calculation; notice?: ReactNode }) {
  const config = HESAP_TOOLS[kind];
  const scope = useKararScope();
  const { companyId, companyLabel } = scope;
  // The initializer runs once per mount. A different record or kind takes effect because
  // HesapSayfasi changes the component's key.
  const [start] = useState(() => startOf(config, opened));
  // The record id is part of the name, so entries kept for a saved record stay apart from those of
  // the blank form. If the hook returns entries that differ from start.values, the saved result
  // opens as stale.
  const [values, setValues] = useKeptEntries(`karar.${kind}.${opened?.id ?? ''}`, start.values);
  const [shown, setShown] = useState(start.shown);
  const [errors, setErrors] = useState<FieldErrorMap>({});
  const [pending, setPending] = useState(false);
  const [saving, setSaving] = useState(false);
  const pdf = useSheetPdf();
  // Compares content, so changing 1000 to 1200 and back makes the result current again. The
  // comparison is on serialized text, so property order counts too.
  const stale = shown !== null && shown.key !== JSON.stringify(values);

  // Takes the values as an argument because the state set here is not visible until the next
  // render. The example button relies on this: it fills the form and calculates with the same
  // values in one step.
  async function calculate(typed: FormValues) {
    const { request, errors: refused } = requestOf(config, typed);
    setValues(typed);
    setErrors(refused);
    // A refused form shows its field errors and leaves the previous result on screen, marked stale
    // if the values differ.
    if (!request) return;
    setPending(true);
    try {
      // The company is added for the call but left out of the kept request, since saving and
      // printing pass their own.
      const data = await call(HESAP_TOOL_PROCEDURES[kind], { ...request.input, companyId });
      // Keyed by the values that were sent. If the form is edited while the call runs, the result
      // arrives already stale.
      setShown({ data, key: JSON.stringify(typed), request });
    } catch (error) {
      // Errors that belong to fields are placed in the form, and the failure is also announced as
      // a toast.
      setErrors(fieldErrorsOf(error));
      notifyError(error);
    } finally {
      setPending(false);
    }
  }

  function clear() {
    setValues(config.initial());
    setErrors({});
    setShown(null);
  }

  const save = useApiMutation('hesap.kaydet', {
    onSuccess(saved) {
      // Takes over the result returned by the save and falls back to the one on screen if it is
      // null. The key and request stay, so saving does not change whether the result is stale. If
      // the page was cleared meanwhile, last is null and stays so.
      setShown((last) => last && { ...last, data: saved.result ?? last.data, saved });
      setSaving(false);
      notifySuccess(
        'Hesap kaydedildi. Hesaplama Geçmişi’nden açabilir, karşılaştırabilir veya PDF alabilirsiniz.',
      );
    },
    onError: notifyError,
  });

  // A saved result whose form is unchanged is printed by its id. Otherwise the sheet is built from
  // the kept request and the result's own asOf date, so after edits it still describes the figures
  // on screen.
  const print = ({ saved, request, data }: Shown) =>
    pdf.open(
      `${config.title} hesap sayfası`,
      saved && !stale ? { id: saved.id } : { request, title: null, companyId, asOf: data.asOf },
    );

  const noResult = shown ? null : 'Önce hesaplayın.';
  // The common props of the side panels. Their onChange is setValues, so an import changes the
  // form without calculating and an existing result turns stale.
  const panel = { scope, values, onChange: setValues };
  // Save is blocked when the result has errors, while PDF needs just a result. For a saved result,
  // the table exports carry the company stored with the record; otherwise they use the current
  // scope. The save drawer offers the company link only when a company is selected, and any choice
  // other than sirket saves with a null company.
  return (
    <div className="grid min-w-0 grid-cols-1 gap-4">
      <PageHeader
        title={config.title}
        description={config.description}
        ozet={false}
        actions={
          <>
            <ActionButton
              variant="outline"
              permission="create"
              module="karar"
              disabledReason={shown?.data.errors.length ? 'Önce girdi hatalarını düzeltin.' : noResult}
              onClick={() => {
                // Clears the error of an earlier attempt, which the drawer would otherwise show
                // again on opening.
                save.reset();
                setSaving(true);
              }}
            >
              <Save /> Kaydet
            </ActionButton>
            <ActionButton
              variant="outline"
              permission="export"
              module="karar"
              disabledReason={noResult}
              onClick={() => shown && print(shown)}
            >
              <FileText /> PDF
            </ActionButton>
          </>
        }
      />
      {notice}
      {opened && shown?.saved?.id === opened.id && (
        <Notice>
          "{opened.title}" kaydı, {formatDate(opened.createdAt)} tarihinde kaydedilen sonucuyla açıldı.
        </Notice>
      )}
      {opened && !opened.result && !shown && (
        <Notice tone="warning">Bu kaydın sonucu okunamadı; hesabı yeniden yapıp kaydedin.</Notice>
      )}
      <ExplainerPanel explainer={config.explainer} />
      {kind === 'kredi_karsilastirma' && (
        <div className="flex flex-wrap gap-2">
          <OfferImport {...panel} />
          <OfferExport {...panel} />
        </div>
      )}
      <Workbench
        {...{ stale, pending }}
        emptyText="Değerleri girip Hesapla’ya basın ya da Örnek ile başlayın."
        onCalculate={() => calculate(values)}
        onExample={() => calculate(config.example())}
        onClear={clear}
        fields={
          <>
            {kind === 'iskonto' && <ChequePicker {...panel} />}
            <HesapForm items={config.items} values={values} errors={errors} onChange={setValues} />
          </>
        }
        figures={
          shown && (
            <>
              <ResultFigures result={shown.data} />
              {kind === 'kredi' && <CreditTrialTransfer result={shown.data} scope={scope} stale={stale} />}
            </>
          )
        }
      />
      {shown && (
        <ResultDetails
          result={shown.data}
          pageTitle={config.title}
          scopeText={shown.saved ? (shown.saved.companyName ?? INDEPENDENT) : companyLabel}
          companyId={shown.saved ? shown.saved.companyId : companyId}
        />
      )}
      {shown?.saved && <SnapshotsCard calculationId={shown.saved.id} />}
      {ASIDES[kind]}
      <SaveDrawer
        open={saving}
        onOpenChange={setSaving}
        title="Hesabı kaydet"
        description="Girdi, sonuç ve kaynaklar saklanır; sonuç kayıt anında yeniden hesaplanır. Kayıt gerçek bir kredi, ödeme veya muhasebe kaydı oluşturmaz."
        context={
          companyId ? `Şirket: ${companyLabel}` : 'Şirket seçili değil: hesap şirketten bağımsız kaydedilir.'
        }
        defaultName={`${config.title} ${formatDate(todayLocal())}`}
        link={{
          label: 'Bağlantı',
          hint: 'Şirkete bağlı hesaplar yalnız o şirkete yetkili kullanıcılara görünür.',
          options: [
            ...(companyId ? [{ value: 'sirket', label: `Seçili şirkete bağla (${companyLabel})` }] : []),
            { value: 'bagimsiz', label: 'Şirketten bağımsız kaydet' },
          ],
        }}
        stale={stale}
        submitting={save.isPending}
        errors={fieldErrorsOf(save.error)}
        onSave={({ name, note, link }) =>
          shown &&
          save.mutate({
            title: name,
            note,
            companyId: link === 'sirket' ? companyId : null,
            request: shown.request,
          })
        }
      />
      {pdf.pencere}
    </div>
  );
}

/** With `kayit` in its address it shows that saved calculation. */
export function HesapSayfasi({ kind }: { kind: HesapKind }) {
  const [{ kayit }] = useUrlFilters();
  // Without a usable id the query is disabled and the page is a blank calculator.
  const id = typeof kayit === 'string' ? kayit : '';
  const record = useApiQuery('hesap.getir', { id }, { enabled: id !== '' });
  // A record of another kind is ignored, because its input would not fit this tool's fields.
  const opened = id && record.data?.kind === kind ? record.data : undefined;
  const notice = record.error && (
    <QueryErrorNotice error={record.error} what="Kayıtlı hesap" onRetry={record.refetch} />
  );
  // While a record loads, the blank calculator is shown under the kind as key. When it arrives the
  // key becomes its id, which remounts Calculator and lets startOf run with the record. A load
  // error appears as a notice above a usable form.
  return <Calculator key={opened?.id ?? kind} kind={kind} opened={opened} notice={notice} />;
}

/**
 * Each call creates a new component type, so call it once per load as the route does. Calling it
 * during render would remount the page and lose its state.
 */
export const toolScreen = (kind: HesapKind) => () => <HesapSayfasi kind={kind} />;
