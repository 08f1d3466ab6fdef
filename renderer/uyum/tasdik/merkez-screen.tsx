/*
 * Runs the check for one company: amounts are typed, read from a PDF or loaded from a saved
 * record, then evaluated, and the result can be reported or saved. All parts share one
 * `CheckState`, held in `Check` and changed through `update`. `inputOf` turns that state into the
 * request and a key, and the key kept with a result shows later whether the inputs have moved on.
 * Reading or loading fills the form, but evaluating remains a separate step, and saving needs a
 * result that still matches the inputs.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { CheckField, SelectField } from '#kit/fields/controlled-fields.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { useResultInView } from '#kit/page/use-result-in-view.ts';
import { Button } from '#kit/primitives/button.tsx';
import { ConfirmDialog } from '#kit/record/alert-dialog.tsx';
import { useRaporPenceresi } from '#kit/report/use-rapor-penceresi.tsx';
import type { Teblig49Kayit } from '#shared/contracts/uyum/teblig49-records.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { TEBLIG49_SORUMLULUK_NOTU } from '#shared/uyum/teblig49/guide.ts';
import { TEBLIG49_VERGI_TURU_ADLARI } from '#shared/uyum/teblig49/items.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useBaglam } from '../../app/context/screen-context.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { AmountGroups } from './amount-groups.tsx';
import {
  type CheckState,
  checkOfRecord,
  emptyCheck,
  FIRST_YEAR,
  inputOf,
  okumaUygula,
} from './check-state.ts';
import { EsikKarti } from './parts.tsx';
import { OkumaOzeti, SonucRaporu } from './result.tsx';

/**
 * Texts in the same written form as typed amounts, keyed by item id under the tax type. They go
 * into the state as they stand, so the ids must be ones that the amount fields know.
 */
const EXAMPLES = {
  KV: { a9: '750.000,00', b2: '400.000,00', d1: '80.000,00', x1: '120.000,00' },
  GV: { g3: '300.000,00', g6: '650.000,00', gd1: '40.000,00' },
};

/**
 * The slice that the child parts share. They hold no copy of the amounts: they read `state` and
 * send back only the fields that change.
 */
interface Props {
  state: CheckState;
  companyId: string | null;
  update(change: Partial<CheckState>): void;
}

export function TasdikMerkezPage() {
  const { companyId = null, periodId = '' } = useBaglam();
  // The key remounts the whole check when the company changes, so a running evaluation or an open
  // question does not carry over to another company. Without a company the period is dropped as
  // well, since periods are listed per company.
  return <Check key={companyId} companyId={companyId} periodId={companyId ? periodId : ''} />;
}

function Check({ companyId, periodId }: { companyId: string | null; periodId: string }) {
  // Entries are kept under a key that contains the period, so another period in the top bar brings
  // up its own set. The second argument builds the starting state when there is nothing to bring
  // back.
  const [state, setState] = useKeptEntries(`uyum.teblig49.${periodId}`, () =>
    emptyCheck(periodId, new Date().getFullYear()),
  );
  // Merges into the latest state, so an answer that arrives late does not undo edits to other
  // fields. The merge is shallow: a nested object such as `texts` must be passed whole.
  const update = (change: Partial<CheckState>) => setState((last) => ({ ...last, ...change }));
  const { girdi, key, unreadable } = inputOf(state, companyId);
  const thresholds = useApiQuery('teblig49.esikler', { companyId, periodId: girdi.periodId, yil: girdi.yil });
  const evaluation = useApiMutation('teblig49.degerlendir', { onError: notifyError });
  const result = useResultInView<HTMLDivElement>(evaluation.data);
  // Loading replaces the entire state, including amounts already typed. The notice appears only if
  // the record names a company and it differs from the selected one; a record without a company
  // loads silently.
  const recordError = useSavedRecord((record) => {
    setState(checkOfRecord(record, companyId));
    if (record.companyId && record.companyId !== companyId)
      notifyInfo(
        'Kayıt başka bir şirkete ait; girdiler şirketten bağımsız olarak yüklendi. Üst çubuktan şirketi seçebilirsiniz.',
      );
  });
  // Unreadable amounts stop the request here, before anything is sent.
  const evaluate = () => {
    if (unreadable.length)
      return notifyError(
        new ZvError('DOGRULAMA', 'Kırmızı işaretli tutarlar okunamadı; 1.234,56 biçiminde düzeltin.'),
      );
    // `key` is the one from the moment of the click. If an amount is edited while the request
    // runs, the stored key no longer equals the current one and the result shows as stale. Writing
    // `evaluated` without `savedId` also makes a fresh result savable again.
    evaluation.mutate(girdi, {
      onSuccess: (answer) => update({ evaluated: { result: answer, key } }),
    });
  };
  const props = { state, companyId, update };
  // Editing an amount takes its id out of `fromPdf`, because the text is then the user's own. The
  // confirmation box appears only for origins other than `elle`.
  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeader
        title="49 No'lu Tebliğ Kontrolü"
        description="Yıllık beyannamedeki istisna, indirim ve uygulamalar için YMM tasdik raporu gerekip gerekmediği."
        actions={
          <>
            <ReadButtons {...props} />
            <Button disabled={evaluation.isPending} onClick={evaluate}>
              Değerlendir
            </Button>
          </>
        }
      />
      <QueryErrorNotice
        error={thresholds.error}
        what="Tasdik eşikleri"
        onRetry={() => void thresholds.refetch()}
      />
      <QueryErrorNotice error={recordError} what="Kayıtlı kontrol" />
      <Choices {...props} />
      {state.origin.kaynak !== 'elle' && (
        <OkumaOzeti origin={state.origin}>
          <CheckField
            label="Okunan tutarları beyannameyle karşılaştırdım"
            checked={state.confirmed}
            onChange={(confirmed) => update({ confirmed })}
          />
        </OkumaOzeti>
      )}
      {thresholds.data && <EsikKarti {...thresholds.data} />}
      <AmountGroups
        state={state}
        onChange={(id, text) =>
          update({
            texts: { ...state.texts, [id]: text },
            fromPdf: state.fromPdf.filter((other) => other !== id),
          })
        }
      />
      <div ref={result} tabIndex={-1} className="scroll-mt-4 outline-none">
        <Result {...props} />
      </div>
      <Disclaimer text={TEBLIG49_SORUMLULUK_NOTU} />
    </div>
  );
}

/** Loads the record that the address names, once. */
function useSavedRecord(onLoad: (record: Teblig49Kayit) => void) {
  // Splits the record id from the remaining filters so that those can be written back without it.
  // The typeof check is needed because a filter value may be something other than text.
  const [{ kayit, ...others }, setFilters] = useUrlFilters();
  const id = typeof kayit === 'string' ? kayit : '';
  const { data, error } = useApiQuery('teblig49.kayit', { id }, { enabled: id !== '' });
  // As an effect event this sees the current `onLoad` and `others` without making the effect
  // depend on them. Removing `kayit` from the address is what prevents a second load from
  // overwriting later edits.
  const load = useEffectEvent((record: Teblig49Kayit) => {
    onLoad(record);
    setFilters(others);
  });
  // The id comparison keeps data of a different record from being loaded under this address.
  useEffect(() => {
    if (data?.id === id) load(data);
  }, [data, id]);
  return error;
}

function Choices({ state, companyId, update }: Props) {
  const periods =
    useApiQuery('periods.list', { companyId: companyId ?? '' }, { enabled: companyId !== null }).data ?? [];
  // The list always contains the chosen year, even one outside the usual span, such as the year of
  // a loaded record. If `FIRST_YEAR` were 2020, the current year 2024 and `yil` 2018, the length
  // would be 2024 - 2018 + 1 = 7, running from 2024 down to 2018.
  const lastYear = Math.max(new Date().getFullYear(), state.yil);
  const years = Array.from(
    { length: lastYear - Math.min(FIRST_YEAR, state.yil) + 1 },
    (_, index) => `${lastYear - index}`,
  );
  return (
    <div className="flex flex-wrap items-end gap-3">
      <SelectField
        className="w-44"
        label="Vergi türü"
        value={state.vergiTuru}
        options={labelOptions(TEBLIG49_VERGI_TURU_ADLARI)}
        onChange={(type) => update({ vergiTuru: type === 'GV' ? 'GV' : 'KV' })}
      />
      <SelectField
        className="w-44"
        label="Dönem"
        emptyLabel="Yalnız yıl"
        value={state.periodId}
        options={periods.map(({ id, label }) => ({ value: id, label }))}
        onChange={(periodId) => update({ periodId })}
      />
      {!state.periodId && (
        <SelectField
          className="w-28"
          label="Yıl"
          value={`${state.yil}`}
          options={years.map((year) => ({ value: year, label: year }))}
          onChange={(year) => update({ yil: Number(year) })}
        />
      )}
      <CheckField
        className="pb-2"
        label="Boş satırları gizle"
        checked={state.hideEmpty}
        onChange={(hideEmpty) => update({ hideEmpty })}
      />
      <ExampleButton state={state} update={update} />
    </div>
  );
}

/** Examples fill only an empty form: what was typed or read goes after a question. */
function ExampleButton({ state: { texts, vergiTuru }, update }: Pick<Props, 'state' | 'update'>) {
  const [asked, setAsked] = useState(false);
  // Starts over with the given amounts. Origin, PDF marks and result are reset along with the
  // texts, since they described the old amounts; empty rows are shown again so there is something
  // to type into.
  const begin = (amounts: CheckState['texts']) =>
    update({
      texts: amounts,
      fromPdf: [],
      hideEmpty: false,
      origin: { kaynak: 'elle' },
      evaluated: undefined,
    });
  // Any non-empty text counts as filled, even "0" or one that cannot be read as an amount.
  const isEmpty = !Object.values(texts).some(Boolean);
  // One button with two roles. On a filled form it first asks and then clears; examples need
  // another click after that.
  return (
    <>
      <Button variant="outline" onClick={() => (isEmpty ? begin(EXAMPLES[vergiTuru]) : setAsked(true))}>
        {isEmpty ? 'Örnek tutarlar' : 'Tutarları temizle'}
      </Button>
      <ConfirmDialog
        open={asked}
        onOpenChange={setAsked}
        title="Girilen tutarlar silinsin mi?"
        description="Kaydedilmiş kontroller yerinde kalır."
        confirmLabel="Tutarları temizle"
        destructive
        onConfirm={() => begin({})}
      />
    </>
  );
}

function ReadButtons({ state, companyId, update }: Props) {
  const { periodId, vergiTuru, yil } = state;
  const upload = useApiQuery(
    'teblig49.sonBeyanname',
    { companyId: companyId ?? '', periodId },
    { enabled: Boolean(companyId && periodId) },
  );
  const reading = useApiMutation('teblig49.pdfOku', {
    onError: notifyError,
    // A cancelled read leaves the form untouched. Otherwise the reading is applied even with no
    // recognised item, because its summary and warnings are still worth showing.
    onSuccess(answer) {
      if (answer.status === 'iptal') return;
      const { length } = answer.okuma.bulunan;
      update(okumaUygula(state, answer.okuma));
      if (length)
        notifySuccess(`${length} kalem okundu. Tutarları beyannameyle karşılaştırıp değerlendirin.`);
      else
        notifyInfo(
          'PDF okundu; tanınan kalem yok. Okuma özetini inceleyin ve gerekirse tutarları elle girin.',
        );
    },
  });
  // Both buttons share one mutation, so while either read is running both are disabled.
  const button = (kaynak: 'pdf' | 'yuklenen', label: string) => (
    <Button
      variant="outline"
      disabled={reading.isPending}
      onClick={() => reading.mutate({ kaynak, vergiTuru, yil, companyId, periodId: periodId || null })}
    >
      {label}
    </Button>
  );
  return (
    <>
      {upload.data?.var && button('yuklenen', 'Yüklü beyannameden oku')}
      {button('pdf', 'PDF’ten oku')}
    </>
  );
}

function Result({ state, companyId, update }: Props) {
  const { evaluated, origin } = state;
  const { girdi, key, unreadable } = inputOf(state, companyId);
  const { ac, pencere } = useRaporPenceresi();
  const saving = useApiMutation('teblig49.kaydet', {
    onError: notifyError,
    // When the answer carries a result, it replaces the shown one and `savedId` is set, which
    // blocks saving the same result twice and lets the report use the record.
    onSuccess({ id, sonuc }) {
      if (sonuc) update({ evaluated: { result: sonuc, key, savedId: id } });
      notifySuccess('Değerlendirme kaydedildi. Beyanname veya YMM raporu oluşturulmadı.');
    },
  });
  // This exit must stay below the hooks, which have to run in the same order on each render.
  if (!evaluated) return null;
  const { savedId } = evaluated;
  // Unreadable text makes the result stale even if the keys agree.
  const stale = evaluated.key !== key || unreadable.length > 0;
  const unconfirmed =
    origin.kaynak !== 'elle' && !state.confirmed
      ? 'Önce okunan tutarları karşılaştırdığınızı işaretleyin.'
      : null;
  // Staleness is named first: with a read that is both changed and unconfirmed, the user is told
  // to evaluate again before being asked to confirm.
  const obstacle = stale ? 'Önce yeniden değerlendirin.' : unconfirmed;
  // A saved result is reported by its record id, an unsaved one by the current input. The latter
  // is sound only because `obstacle` disables the button when input and result differ.
  const report = savedId
    ? { kaynak: 'kayit', id: savedId }
    : { kaynak: 'girdi', girdi, kimlik: origin.kimlik };
  const actions = (
    <>
      <ActionButton
        size="sm"
        variant="outline"
        permission="export"
        module="uyum"
        disabledReason={obstacle}
        onClick={() =>
          ac({ baslik: 'Tasdik kontrolü raporu', kaynak: { tur: 'ozel', kaynak: 'teblig49', girdi: report } })
        }
      >
        Rapor al
      </ActionButton>
      <ActionButton
        size="sm"
        permission="create"
        module="uyum"
        disabled={saving.isPending}
        disabledReason={obstacle ?? (savedId && 'Bu sonuç kaydedildi.')}
        onClick={() => saving.mutate({ girdi, ...origin })}
      >
        Kaydet
      </ActionButton>
      {pencere}
    </>
  );
  return <SonucRaporu result={evaluated.result} stale={stale} actions={actions} />;
}
