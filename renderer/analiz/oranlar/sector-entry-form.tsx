/*
 * Adds or edits a sector's values for a ratio, in a drawer with a form. The unit of the chosen
 * ratio governs the value fields: it selects the visible set and its hint, and converts between
 * the stored and the typed form. `shownValues` converts towards the form and `build` back from it.
 * Whether there is an entry decides the titles, the starting values and which of the two mutations
 * runs.
 */
import {
  RecordFormDrawer,
  type RecordFormField,
  type RecordFormValues,
} from '#kit/form/record-form-drawer.tsx';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { SectorEntry } from '#shared/contracts/oran/analiz-gelismis.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { toDisplayValue, toStoredValue, unitHint } from '#shared/oran/advanced/metric-input.ts';
import {
  SECTOR_VALUE_KEYS,
  SECTOR_VALUE_LABELS,
  type SectorValueKey,
} from '#shared/oran/advanced/sector-entries.ts';
import { sectorYearOf } from '#shared/oran/sektor/selection.ts';
import { capitalized } from '#shared/text/folding.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

type Metric = OperationOutput<'analizGelismis.gostergeler'>[number];

/**
 * Shown at a value field whose text can't be converted; an empty field doesn't get it.
 */
const NOT_A_NUMBER = 'Sektör değerleri sayı olmalıdır (ör. 1,25 veya yüzde oranlar için 12,5).';

interface Props {
  /**
   * Supplies the company for the payload and, for a new entry, the year that the form starts with.
   */
  run: AnalysisRunSummary;
  /** None for a new one. */
  entry: SectorEntry | null;
  /**
   * Both the choices in the ratio field and the source of the units.
   */
  metrics: readonly Metric[];
  onClose(): void;
}

export function SectorEntryForm({ run: { companyId, periodEndDate }, entry, metrics, onClose }: Props) {
  const add = useApiMutation('analizGelismis.sektorEkle');
  const change = useApiMutation('analizGelismis.sektorGuncelle');
  // A code that isn't among the metrics gets 'kat', so the conversions always have a unit to work
  // with.
  const unitOf = (metricCode: unknown) => metrics.find(({ code }) => code === metricCode)?.unit ?? 'kat';
  // One set of value fields for each unit, so that the hint fits the chosen ratio.
  const valueFields = [...new Set(metrics.map(({ unit }) => unit))].flatMap((unit) =>
    SECTOR_VALUE_KEYS.map(
      (key): RecordFormField => ({
        key,
        label: SECTOR_VALUE_LABELS[key],
        kind: 'text',
        hint: capitalized(unitHint(unit)),
        // The sets repeat the same keys: with two units the list holds two fields for `average`,
        // of which the one for the chosen ratio's unit is visible. They share one value, so a
        // typed text survives a change of ratio and is then read in the new unit.
        visibleWhen: ({ metricCode }) => unitOf(metricCode) === unit,
      }),
    ),
  );

  // Used for the starting values and again for `currentToValues`, so both show numbers in the same
  // form. The unit comes from the record's own ratio. A new entry passes an empty object, and
  // every value is then converted from null.
  const shownValues = (held: Readonly<Record<string, unknown>>) =>
    Object.fromEntries(
      SECTOR_VALUE_KEYS.map((key) => {
        // Anything but a string, such as a missing key, is treated as no value.
        const stored = held[key];
        return [key, toDisplayValue(unitOf(held.metricCode), typeof stored === 'string' ? stored : null)];
      }),
    );

  // Checks and converts in one pass. The payload is filled even when there are errors, so a value
  // that couldn't be read is null in it; `errors` is what tells this apart from a field left
  // empty. Empty value fields are allowed. The year needs exactly four digits after trimming:
  // "2024" passes and "24" doesn't.
  const build = (values: RecordFormValues) => {
    // A field that was never filled in counts as an empty text, and outer spaces are dropped
    // before any check.
    const typed = (key: string) => String(values[key] ?? '').trim();
    const stored = (key: SectorValueKey) => toStoredValue(unitOf(values.metricCode), typed(key));
    return {
      errors: {
        ...Object.fromEntries(
          SECTOR_VALUE_KEYS.map((key) => [key, typed(key) && stored(key) === null ? NOT_A_NUMBER : null]),
        ),
        year: /^\d{4}$/.test(typed('year')) ? null : 'Yılı dört rakamla yazın.',
      },
      payload: {
        companyId,
        metricCode: typed('metricCode'),
        year: Number(typed('year')),
        average: stored('average'),
        median: stored('median'),
        lowerQuartile: stored('lowerQuartile'),
        upperQuartile: stored('upperQuartile'),
        source: typed('source'),
        sourceUrl: typed('sourceUrl'),
        naceCode: typed('naceCode'),
        note: typed('note'),
      },
    };
  };

  // When editing, the id and version of the entry go along with the payload; a new entry has
  // neither. The starting ratio and year are used only where there is no entry.
  return (
    <RecordFormDrawer
      open
      onOpenChange={onClose}
      title={entry ? 'Sektör kaydını düzenle' : 'Sektör kaydı ekle'}
      successMessage={entry ? 'Sektör kaydı güncellendi.' : 'Sektör kaydı eklendi.'}
      initial={{
        metricCode: entry?.metricCode ?? 'CARI_ORAN',
        year: String(entry?.year ?? sectorYearOf(periodEndDate)),
        ...shownValues({ ...entry }),
        source: entry?.source ?? '',
        sourceUrl: entry?.sourceUrl ?? '',
        naceCode: entry?.naceCode ?? '',
        note: entry?.note ?? '',
      }}
      fields={[
        {
          key: 'metricCode',
          label: 'Oran',
          kind: 'select',
          required: true,
          options: metrics.map(({ code, name }) => ({ value: code, label: name })),
        },
        { key: 'year', label: 'Yıl', kind: 'text', required: true },
        ...valueFields,
        {
          key: 'source',
          label: 'Kaynak',
          kind: 'text',
          required: true,
          wide: true,
          hint: 'Değerlerin alındığı yayın ya da kurum.',
        },
        { key: 'sourceUrl', label: 'Kaynak adresi', kind: 'text' },
        { key: 'naceCode', label: 'NACE kodu', kind: 'text' },
        { key: 'note', label: 'Not', kind: 'textarea', wide: true },
      ]}
      currentToValues={shownValues}
      build={build}
      mutate={(input) =>
        entry
          ? change.mutateAsync({ ...input, id: entry.id, version: entry.version })
          : add.mutateAsync(input)
      }
    />
  );
}
