import { useEffect, useRef, useState } from 'react';
import { CalculatorBar } from '#kit/form/calculator-bar.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { call } from '#renderer/app/api/call.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { useAppContext } from '#renderer/app/context/app-context.ts';
import { useUrlTab } from '#renderer/app/context/url-tab.ts';
import type { ForecastScenario } from '#shared/contracts/karar/forecast.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ForecastInput } from '#shared/karar/tahmin/input.ts';
import { BALANCE_LINES, type ForecastResult, INCOME_LINES } from '#shared/karar/tahmin/result.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { type FieldErrorMap, fieldErrorsOf } from '../form/convert.ts';
import { NoteList, Notice, TabBar } from '../form/fields.tsx';
import { SaveDrawer } from '../form/save-drawer.tsx';
import { NO_COMPANY_REASON, useKararScope } from '../form/scope.ts';
import { keyOf, type Values } from '../yatirim/frame/values.ts';
import { ForecastInputs, KvInfo } from './inputs.tsx';
import { ScenarioCompare } from './scenario-compare.tsx';
import { startingValues, toForecastInput, valuesFromInput } from './values.ts';
import { YearMatrix } from './year-matrix.tsx';

function Projection({ result }: { result: ForecastResult }) {
  const { available, reason, years, warnings, notes, assumptionRows, companyId, kv } = result;
  if (!available) return <Notice tone="danger">{reason}</Notice>;
  const columns = years.map((year) => ({
    id: String(year.year),
    header: String(year.year),
    year,
    note: kv.note,
  }));
  return (
    <>
      <NoteList tone="warning" notes={warnings} />
      <YearMatrix
        title="Gelir tablosu"
        lines={INCOME_LINES}
        storageKey="karar.tahmin-gelir"
        {...{ columns, companyId }}
      />
      <YearMatrix
        title="Bilanço"
        lines={BALANCE_LINES}
        storageKey="karar.tahmin-bilanco"
        {...{ columns, companyId }}
      />
      <PlainTable caption="Varsayımlar ve baz yıl" headers={['Varsayım', 'Tahminde', 'Baz yılda']}>
        {assumptionRows.map(({ key, label, value, base }) => (
          <tr key={key}>
            <th scope="row">{label}</th>
            <td>{value}</td>
            <td>{base ?? EMPTY_VALUE}</td>
          </tr>
        ))}
      </PlainTable>
      <NoteList notes={notes} />
    </>
  );
}

const TABS = [
  { value: 'projeksiyon', label: 'Projeksiyon' },
  { value: 'senaryolar', label: 'Kayıtlı senaryolar' },
] as const;

function Forecast({ companyId, companyLabel }: { companyId: string; companyLabel: string }) {
  const { periodId } = useAppContext();
  const options = useApiQuery('karar.forecastOptions', { companyId, periodId });
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const [values, setValues] = useKeptEntries('karar.tahmin', startingValues);
  const [errors, setErrors] = useState<FieldErrorMap>({});
  const [current, setCurrent] = useState<{
    result: ForecastResult;
    input: ForecastInput;
    key: string;
  } | null>(null);
  const [saving, setSaving] = useState(false);
  const actions = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (current) actions.current?.scrollIntoView({ block: 'start' });
  }, [current]);
  const save = useApiMutation('forecastScenarios.save', {
    onSuccess() {
      notifySuccess('Senaryo kaydedildi. Gerçek bir bütçe veya taahhüt oluşturulmadı.');
      setSaving(false);
    },
    onError: notifyError,
  });

  async function calculate() {
    const { input, errors: found } = toForecastInput(values);
    setErrors(found);
    if (!input) return;
    try {
      setCurrent({
        result: await call('karar.forecastRun', { ...input, companyId }),
        input,
        key: keyOf(values),
      });
    } catch (error) {
      const issues = fieldErrorsOf(error);
      if (Object.keys(issues).length) setErrors(issues);
      else notifyError(error);
    }
  }

  function load({ input }: ForecastScenario) {
    if (!input) return notifyError(new ZvError('DOGRULAMA', 'Bu senaryonun girdisi okunamadı.'));
    setValues(valuesFromInput(input));
    setErrors({});
    setCurrent(null);
    setTab('projeksiyon');
    notifySuccess(
      'Senaryonun varsayımları forma yüklendi. Güncel KV oranıyla yeniden hesaplamak için Hesapla düğmesine basın.',
    );
  }

  const kv = current?.result.kv ?? options.data?.kv;
  const stale = current !== null && current.key !== keyOf(values);
  const wrongFields = Object.keys(errors).length;
  const set = (change: Values) => setValues((before) => ({ ...before, ...change }));
  const projection = (
    <>
      {options.error && (
        <QueryErrorNotice error={options.error} what="Analiz çalıştırmaları" onRetry={options.refetch} />
      )}
      <ForecastInputs form={{ values, errors, set }} options={options.data} />
      {kv && <KvInfo kv={kv} />}
      <div ref={actions} className="scroll-mt-4" />
      <CalculatorBar apart onCalculate={() => void calculate()}>
        <ActionButton
          variant="outline"
          permission="create"
          module="karar"
          disabledReason={current?.result.available ? null : 'Önce projeksiyonu hesaplayın.'}
          onClick={() => setSaving(true)}
        >
          Senaryo olarak kaydet
        </ActionButton>
      </CalculatorBar>
      {wrongFields > 0 && <Notice tone="danger">Formda düzeltilmesi gereken {wrongFields} alan var.</Notice>}
      {stale && (
        <Notice tone="warning">
          Girdiler değişti; projeksiyon önceki girdilere aittir. Güncel sonuç için yeniden hesaplayın.
        </Notice>
      )}
      {current && <Projection result={current.result} />}
    </>
  );

  return (
    <>
      <TabBar tabs={TABS} value={tab} onChange={setTab}>
        <div className="grid grid-cols-1 gap-4">
          {tab === 'projeksiyon' ? projection : <ScenarioCompare companyId={companyId} onLoad={load} />}
        </div>
      </TabBar>
      {current && (
        <SaveDrawer
          open={saving}
          onOpenChange={setSaving}
          title="Senaryoyu kaydet"
          description="Varsayımlar ve projeksiyon saklanır; gerçek bir bütçe veya taahhüt oluşmaz."
          context={`Şirket: ${companyLabel}`}
          nameLabel="Senaryo adı"
          defaultName={`${current.input.startYear} bazlı ${current.input.yearCount} yıllık tahmin`}
          stale={stale}
          submitting={save.isPending}
          errors={fieldErrorsOf(save.error)}
          onSave={({ name, note }) => save.mutate({ ...current.input, companyId, name, note })}
        />
      )}
    </>
  );
}

export function ForecastPage() {
  const { companyId, companyLabel } = useKararScope();
  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeader
        title="Finansal Tahmin"
        description="Baz yıldan ve varsayımlardan gelecek yılların gelir tablosu ve bilançosu."
        ozet={false}
      />
      {companyId ? (
        <Forecast key={companyId} companyId={companyId} companyLabel={companyLabel} />
      ) : (
        <ScopeNeeded description={NO_COMPANY_REASON} />
      )}
    </div>
  );
}
