import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { ForecastOptions } from '#shared/contracts/karar/forecast.ts';
import { ASSUMPTION_DEFS, FORECAST_BASE_LABELS } from '#shared/karar/tahmin/input.ts';
import type { KvInformation } from '#shared/karar/tahmin/result.ts';
import { formatMoney, formatPercent } from '#shared/text/display.ts';
import { CardSection, Notice, SelectField } from '../form/fields.tsx';
import type { TextForm } from '../yatirim/frame/definition.ts';
import { FieldGroup, type FieldSpec, Fields, REQUIRED } from '../yatirim/frame/fields.tsx';
import { BASE_GROUPS, balanceOf } from './values.ts';

const KV_SOURCE_TEXT = {
  defter: 'yasal parametre defteri',
  varsayilan: 'programın varsayılan değeri',
  yok: 'yok',
};

export function KvInfo({ kv: { rate, source, status, note, basis } }: { kv: KvInformation }) {
  const approved = status === 'onayli';
  return (
    <Notice tone={source === 'defter' && approved ? 'info' : 'warning'}>
      <p className="flex flex-wrap items-center gap-x-2">
        <span>
          <strong>KV oranı:</strong>{' '}
          {rate ? formatPercent(rate, 2) : 'tanımlı değil — vergi hesaplanmaz, net kâr vergi öncesidir'} ·
          Kaynak: {KV_SOURCE_TEXT[source]}
        </span>
        {status !== 'yok' && (
          <StatusBadge label={approved ? 'Onaylı' : 'Doğrulanmalı'} tone={approved ? 'success' : 'warning'} />
        )}
      </p>
      <p className="text-xs">{note}</p>
      {basis && <p className="text-xs">Dayanak: {basis}</p>}
    </Notice>
  );
}

function TypedBase({ form }: { form: TextForm }) {
  const { assets, liabilitiesAndEquity, difference, complete, balanced } = balanceOf(form.values);
  const verdict = balanced ? 'Bilanço dengede.' : 'Bilanço dengede değil.';
  return (
    <>
      {BASE_GROUPS.map(({ fields, ...group }) => (
        <FieldGroup
          key={group.title}
          {...group}
          form={form}
          fields={fields.map((field): FieldSpec => [`manual.${field}`, FORECAST_BASE_LABELS[field], 'para'])}
        />
      ))}
      <Notice tone={complete && !balanced ? 'warning' : 'info'}>
        Varlıklar {formatMoney(assets)} · kaynaklar {formatMoney(liabilitiesAndEquity)} · fark{' '}
        {formatMoney(difference)}.{' '}
        {complete ? verdict : 'Denge, bütün bilanço alanları doldurulunca denetlenir.'}
      </Notice>
    </>
  );
}

const ASSUMPTION_FIELDS = ASSUMPTION_DEFS.map(
  ({ key, label, kind }): FieldSpec => [
    `assumptions.${key}`,
    kind === 'gun' ? `${label} (gün)` : label,
    kind === 'gun' ? 'sayi' : kind,
    REQUIRED,
  ],
);

export function ForecastInputs({ form, options }: { form: TextForm; options: ForecastOptions | undefined }) {
  const { values, errors, set } = form;
  const runs = options?.runs ?? [];
  const fromAnalysis = options?.bases.find(({ kind }) => kind === 'analiz');
  const runOf = (id: string | null | undefined) => runs.find(({ runId }) => runId === id);
  const choose = (run: ReturnType<typeof runOf>) =>
    set({ base: 'analiz', runId: run?.runId ?? '', ...(run && { startYear: String(run.periodYear) }) });
  return (
    <>
      <CardSection title="Temel">
        <div className="grid grid-cols-2 items-start gap-3">
          <SelectField
            label="Baz yılın değerleri"
            value={values.base ?? ''}
            error={errors.base}
            hint={fromAnalysis?.reason ?? undefined}
            options={[
              { value: 'elle', label: 'Elle girilecek' },
              ...(fromAnalysis?.available ? [{ value: 'analiz', label: 'Analiz çalıştırmasından' }] : []),
            ]}
            onChange={(base) =>
              base === 'elle'
                ? set({ base, runId: '' })
                : choose(runOf(values.runId) ?? runOf(options?.varsayilanRunId))
            }
          />
          {values.base === 'analiz' && (
            <SelectField
              required
              label="Analiz çalıştırması"
              value={values.runId ?? ''}
              error={errors.runId}
              hint={(!values.runId && options?.varsayilanNedeni) || undefined}
              options={runs.map(({ runId, label }) => ({ value: runId, label }))}
              onChange={(id) => choose(runOf(id))}
            />
          )}
        </div>
        <Fields
          form={form}
          fields={[
            ['startYear', 'Baz yıl', 'sayi', REQUIRED],
            ['yearCount', 'Yıl sayısı', 'sayi', REQUIRED],
          ]}
        />
      </CardSection>
      {values.base === 'elle' && <TypedBase form={form} />}
      <FieldGroup
        form={form}
        title="Varsayımlar"
        description="Her yıl için aynıdır; tutarlar Türk lirasıdır."
        fields={ASSUMPTION_FIELDS}
      />
    </>
  );
}
