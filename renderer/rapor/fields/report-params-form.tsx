/*
 * Draws one field for each report parameter that a person can fill in, choosing the control by the
 * parameter's type. Values live with the caller: a field reports its change, the form merges it
 * into the whole set and passes that on. The fields themselves speak in strings, so ParamField
 * translates between '' and null on the way. With relativeDates, date fields also accept tokens
 * that move with the runs, and the preset ranges disappear.
 */
import { useId } from 'react';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { DateField, MonthField } from '#kit/fields/typed-fields.tsx';
import type { Option } from '#kit/form/option-select.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { useAppContext } from '#renderer/app/context/app-context.ts';
import { SwitchRow } from '#renderer/yonetim/settings/switch-row.tsx';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { KNOWN_CURRENCIES } from '#shared/kur/currencies.ts';
import {
  type ReportParamSpec,
  type ReportParams,
  type ReportParamValue,
  RUN_PARAM,
  textParam,
} from '#shared/rapor/params.ts';
import { isRelativeDate, REPORT_RELATIVE_DATES } from '#shared/rapor/relative-dates.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { datePresets, isEndDate } from './params.ts';

/**
 * Has two uses: the menu entry for a fixed date, and the value held while that date is still
 * empty.
 */
const FIXED_DATE = '__sabit__';
/** A screen fills these with the ids of what it shows; here the report takes the latest record or names the screen. */
const SCREEN_KEYS = [
  RUN_PARAM.key,
  'karsilastirma',
  'ekstre',
  'yukleme',
  'aktarim',
  'kayit',
  'dosya',
  'analiz',
  'kredi',
  'yazi',
  'arastirma',
  'belge',
  'surum',
  'onceki',
  'yeni',
];
/**
 * Only free text is hidden. A parameter whose key is listed but which has options stays visible,
 * since a person can choose from those.
 */
const isForScreens = ({ type, key, options }: ReportParamSpec) =>
  type === 'metin' && !options && SCREEN_KEYS.includes(key);

/**
 * The caller holds the values and gets a complete new set on each change, never a single entry.
 */
interface Props {
  specs: readonly ReportParamSpec[];
  values: ReportParams;
  onChange(values: ReportParams): void;
  errorOf(key: string): string | undefined;
  /** For a schedule: a date may be one that moves with the runs. */
  relativeDates?: boolean;
}

/** The fields of a report's parameters, as cells of the grid around it. */
export function ReportParamsForm({ specs, values, onChange, errorOf, relativeDates = false }: Props) {
  // Without a company parameter, or while it is empty, companyId is null and the period field
  // stays disabled.
  const companyKey = specs.find(({ type }) => type === 'sirket')?.key;
  const companyId = companyKey ? textParam(values, companyKey) : null;
  const change = ({ key }: ReportParamSpec, value: ReportParamValue) => {
    // A period belongs to its company.
    const periods = key === companyKey ? specs.filter(({ type }) => type === 'donem') : [];
    // The order of the spreads matters: old values first, then the emptied periods, then the new
    // value. Changing the company from A to B with period p1 chosen gives company B and period
    // null.
    onChange({ ...values, ...Object.fromEntries(periods.map((period) => [period.key, null])), [key]: value });
  };
  const dates = specs.filter(({ type }) => type === 'tarih');
  // The end is sought first and the start is the first date that is not the end. A report with one
  // date such as 'tarih' has no end, so the presets are not offered; they need both keys to fill.
  const end = dates.find(isEndDate);
  const start = dates.find((date) => date !== end);
  return (
    <>
      {specs
        .filter((spec) => !isForScreens(spec))
        .map((spec) => (
          <ParamField
            key={spec.key}
            {...{ spec, companyId, relativeDates }}
            value={values[spec.key] ?? null}
            error={errorOf(spec.key)}
            onChange={(value) => change(spec, value)}
          />
        ))}
      {start && end && !relativeDates && (
        <div className="col-span-full flex flex-wrap gap-2">
          {datePresets(new Date()).map((preset) => (
            <Button
              key={preset.label}
              variant="outline"
              size="sm"
              onClick={() => onChange({ ...values, [start.key]: preset.start, [end.key]: preset.end })}
            >
              {preset.label}
            </Button>
          ))}
        </div>
      )}
    </>
  );
}

/**
 * Unlike Field below, this carries the raw parameter value, which may be null or a boolean.
 */
interface FieldProps {
  spec: ReportParamSpec;
  value: ReportParamValue;
  error: string | undefined;
  companyId: string | null;
  relativeDates: boolean;
  onChange(value: ReportParamValue): void;
}

interface Field {
  label: string;
  hint: string | undefined;
  required: boolean | undefined;
  error: string | undefined;
  value: string;
  onChange(value: string): void;
}

/**
 * Text-like types share the field object below, whereas the yes/no type goes around it because its
 * value is no string.
 */
function ParamField({ spec, value, error, companyId, relativeDates, onChange }: FieldProps) {
  const id = useId();
  const { companies } = useAppContext();
  const { label, hint, required } = spec;
  // Whatever is no string, null included, is shown as an empty field.
  const field: Field = {
    label,
    hint,
    required,
    error,
    value: typeof value === 'string' ? value : '',
    // An emptied field is reported as null, so "not given" has one form in the values whichever
    // control was cleared.
    onChange: (text) => onChange(text || null),
  };
  switch (spec.type) {
    case 'sirket':
      return <ParamSelect {...field} options={companies.map(asOption)} />;
    case 'donem':
      return <PeriodSelect {...field} companyId={companyId} />;
    case 'banka':
      return <BankSelect {...field} />;
    case 'paraBirimi':
      return (
        <ParamSelect {...field} options={KNOWN_CURRENCIES.map((code) => ({ value: code, label: code }))} />
      );
    case 'tarih':
      // In a schedule the value may be a token, which MovingDate can show as a menu choice beside
      // a fixed date.
      return relativeDates ? <MovingDate {...field} /> : <DateField {...field} />;
    case 'ay':
      return <MonthField {...field} />;
    case 'metin':
      // The ids of saved records, which only a list can tell.
      return spec.options ? <ParamSelect {...field} options={spec.options} /> : <TextField {...field} />;
    case 'secim':
      // Without a choice the default counts, so "none" would mislead.
      return spec.defaultValue ? (
        <SelectField {...field} options={spec.options ?? []} />
      ) : (
        <ParamSelect {...field} options={spec.options ?? []} />
      );
    // Uses the raw onChange, so a real boolean is stored. Only true shows as on; null shows as
    // off.
    case 'evetHayir':
      return (
        <div className="col-span-full">
          <SwitchRow {...{ id, label, onChange }} description={hint} checked={value === true} />
        </div>
      );
  }
}

const asOption = ({ id, name }: { id: string; name: string }): Option => ({ value: id, label: name });

/**
 * The entry for "none" is offered only when the parameter is optional; a required one cannot be
 * set back to empty here.
 */
const ParamSelect = (field: Field & { options: readonly Option[]; disabled?: boolean }) => (
  <SelectField {...field} emptyLabel={field.required ? undefined : 'Seçilmedi'} />
);

function PeriodSelect({ companyId, ...field }: Field & { companyId: string | null }) {
  // The query sleeps until a company is known; the '' merely satisfies the input type meanwhile.
  // With no data the list is empty, and the select is disabled as well.
  const { data = [] } = useApiQuery(
    'periods.list',
    { companyId: companyId ?? '' },
    { enabled: companyId !== null },
  );
  return (
    <ParamSelect
      {...field}
      disabled={!companyId}
      options={data.map((period) => ({ value: period.id, label: formatPeriod(period) }))}
    />
  );
}

function BankSelect(field: Field) {
  const { data = [] } = useApiQuery('rapor.banks', {});
  return <ParamSelect {...field} options={data.map(asOption)} />;
}

/**
 * The fixed date comes last, after the tokens. The menu's values are the tokens themselves, so a
 * choice can be stored as it is.
 */
const DATE_KINDS = [
  ...REPORT_RELATIVE_DATES.map(({ token, label }) => ({ value: token, label })),
  { value: FIXED_DATE, label: 'Sabit tarih' },
];

/**
 * The one string tells the state: '' is no choice, a token is a moving date, and the rest counts
 * as fixed. Choosing the fixed entry stores today's date, say '2030-05-14', which opens the date
 * field. Clearing that stores FIXED_DATE, which is still no token, so the field remains and shows
 * empty.
 */
function MovingDate(field: Field) {
  const { label, value, onChange } = field;
  const isFixed = value !== '' && !isRelativeDate(value);
  return (
    <div className="grid content-start gap-2">
      <ParamSelect
        {...field}
        options={DATE_KINDS}
        value={isFixed ? FIXED_DATE : value}
        onChange={(kind) => onChange(kind === FIXED_DATE ? localDateIso(new Date()) : kind)}
      />
      {/* While it is half typed the field has no value, and must stay. */}
      {isFixed && (
        <DateField
          label={`${label} (sabit)`}
          value={value === FIXED_DATE ? '' : value}
          onChange={(date) => onChange(date || FIXED_DATE)}
        />
      )}
    </div>
  );
}
