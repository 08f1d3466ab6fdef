/*
 * Builds the feasibility screen: the form, and the tool definition that ties it to its defaults,
 * its result details and the conversions in fizibilite-values.ts. Inputs stay as text under flat
 * names such as `revenues.3`, and those names are the contract between the fields drawn here and
 * the readers there, so a rename has to happen on both sides. The period count decides how many
 * flow fields appear, and the mode decides whether itemised flows or one net flow per period are
 * drawn. A saved WACC case can supply the target return.
 */
import { notifyError } from '#kit/messages/toasts.ts';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { CaseSummary } from '#shared/contracts/karar/yatirim.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { MOST_TRANCHES } from '#shared/karar/yatirim/analysis/inputs.ts';
import { YATIRIM_FIZIBILITE_ORNEK } from '#shared/karar/yatirim/analysis/samples.ts';
import {
  FLOW_BASIS_LABELS,
  FLOW_MODE_LABELS,
  LOSS_TREATMENT_LABELS,
  PERIOD_UNIT_LABELS,
} from '#shared/karar/yatirim/kinds.ts';
import { CardSection } from '../../form/fields.tsx';
import type { ToolDefinition, ToolForm } from '../frame/definition.ts';
import { CURRENCY, FieldGroup, type FieldSpec, Fields, REQUIRED, RowList } from '../frame/fields.tsx';
import { ToolPage } from '../frame/tool-page.tsx';
import { upTo } from '../frame/values.ts';
import { FeasibilityDetails } from './fizibilite-details.tsx';
import {
  beyondLastPeriod,
  FEASIBILITY_DEFAULTS,
  feasibilityValuesFrom,
  grownFlows,
  periodCountOf,
  toFeasibilityAnalysis,
} from './fizibilite-values.ts';
import { SavedCaseField } from './saved-case-field.tsx';

type Props = { form: ToolForm };

/**
 * Draws one money field per period of a list. With a count of 5, `first` 1 gives periods 1 to 5,
 * while `first` 0 gives 0 to 5, six fields, with period 0 labelled as the start. While the count
 * is invalid it reads as 0, so a list from 1 shows no field and a list from 0 shows the start
 * alone.
 */
function PeriodFields({ form, list, first, title }: Props & { list: string; first: 0 | 1; title: string }) {
  // The stored value is 'yil' with a dotted i, while the label needs the Turkish spelling 'yıl',
  // so the form value can't be printed directly.
  const unit = form.values.periodUnit === 'ay' ? 'ay' : 'yıl';
  const fields = upTo(periodCountOf(form.values) + 1 - first, first).map(
    (period): FieldSpec => [`${list}.${period}`, period ? `${period}. ${unit}` : 'Başlangıç', 'para'],
  );
  return (
    <fieldset className="min-w-0">
      <legend className="mb-2 font-medium text-sm">{title}</legend>
      <div className="-m-1 max-h-80 overflow-y-auto p-1">
        <Fields narrow form={form} fields={fields} />
      </div>
    </fieldset>
  );
}

/**
 * Itemised mode only: `readItems` reads exactly these fields, and the analysis leaves them out
 * when net flows are chosen.
 */
function Items({ form }: Props) {
  function fill() {
    // A problem in either series stops the whole fill, so revenues are not written while the cost
    // side is unreadable. A series whose base is blank adds nothing to `change`, and its periods
    // keep what they hold.
    const { change, problem } = grownFlows(form.values);
    if (problem) notifyError(new ZvError('DOGRULAMA', problem));
    else form.set(change);
  }
  return (
    <>
      <RowList
        form={form}
        list="investments"
        title="Yatırım dilimleri"
        noun="dilim"
        most={MOST_TRANCHES}
        cells={[
          ['period', 'Dönem', 'sayi', { hint: 'Başlangıç için 0.' }],
          ['amount', 'Tutar', 'para'],
        ]}
      />
      <CardSection title="Gelir ve giderler" description="Giderlere amortismanı ve faizi katmayın.">
        <PeriodFields form={form} list="revenues" first={1} title="Gelir" />
        <PeriodFields form={form} list="costs" first={1} title="Gider" />
        <Ayrinti baslik="İlk dönem tutarı ve büyümeyle doldur">
          <Fields
            form={form}
            fields={[
              ['revenueBase', 'İlk dönem geliri', 'para'],
              ['revenueGrowth', 'Dönemlik gelir artışı', 'yuzde'],
              ['costBase', 'İlk dönem gideri', 'para'],
              ['costGrowth', 'Dönemlik gider artışı', 'yuzde'],
            ]}
          />
          <Button type="button" size="sm" variant="outline" className="mt-3" onClick={fill}>
            Dönemlere yaz
          </Button>
        </Ayrinti>
      </CardSection>
      <FieldGroup
        form={form}
        title="Vergi, işletme sermayesi ve hurda"
        fields={[
          ['taxRate', 'Vergi oranı', 'yuzde'],
          ['lossTreatment', 'Dönem zararı', { labels: LOSS_TREATMENT_LABELS }],
          ['depreciationYears', 'Amortisman süresi (yıl)', 'sayi'],
          ['salvage', 'Hurda değeri', 'para'],
          ['wcAmount', 'İşletme sermayesi', 'para'],
          ['wcPeriod', 'Bağlandığı dönem', 'sayi'],
          ['wcRecover', 'Sonda geri alınır', { labels: { evet: 'Evet', hayir: 'Hayır' } }],
        ]}
      />
    </>
  );
}

/**
 * The prefix and suffix form names like `kotuRevenue`, which `specValues` writes and
 * `readScenario` reads; the three must agree.
 */
const scenarioFields = (kind: string, name: string): FieldSpec[] => [
  [`${kind}Revenue`, `${name}: gelir`, 'yuzde'],
  [`${kind}Cost`, `${name}: gider`, 'yuzde'],
  [`${kind}Investment`, `${name}: yatırım`, 'yuzde'],
  [`${kind}Points`, `${name}: iskonto puanı`, 'sayi'],
];

function FeasibilityForm({ form }: Props) {
  // Picking the empty option arrives as undefined and leaves the target return as it is, as does a
  // case without a headline figure.
  function takeWacc(saved: CaseSummary | undefined) {
    if (!saved?.headline) return;
    const source = {
      kind: 'hesap',
      id: saved.id,
      label: `WACC dosyası: ${saved.title}`,
      table: 'investment_cases',
    };
    // Goes through `accept` rather than `set`, so the form holds the figure's origin along with
    // its value. The badge read below depends on that.
    form.accept('targetReturn', {
      label: 'Hedef getiri (WACC)',
      sourceLabel: 'Kayıtlı WACC dosyasından',
      figure: { value: saved.headline.figure.value, status: 'tahmini', unit: 'yuzde', sources: [source] },
    });
  }
  // The badge outlives a manual edit of the field, so its text is compared with the current value
  // below. If the two differ, the picker falls back to the empty choice instead of naming a case
  // the number no longer comes from.
  const target = form.badges.targetReturn;
  // React's blur event bubbles, so leaving any field in the first group clears flows past the last
  // period. Doing this on change would lose data: typing 12 over 5 passes through 1, which would
  // empty periods 2 to 5.
  return (
    <>
      <fieldset className="min-w-0" onBlur={() => form.set(beyondLastPeriod(form.values))}>
        <FieldGroup
          form={form}
          title="Proje"
          fields={[
            ['periodCount', 'Dönem sayısı', 'sayi', REQUIRED],
            ['periodUnit', 'Dönem birimi', { labels: PERIOD_UNIT_LABELS }],
            ['discountRate', 'Yıllık iskonto oranı', 'yuzde', REQUIRED],
            ['mode', 'Akış biçimi', { labels: FLOW_MODE_LABELS }],
            CURRENCY,
          ]}
        />
      </fieldset>
      {form.values.mode === 'kalem' ? (
        <Items form={form} />
      ) : (
        <CardSection>
          <PeriodFields form={form} list="netFlows" first={0} title="Net akışlar (çıkışları eksi yazın)" />
        </CardSection>
      )}
      <FieldGroup
        form={form}
        title="Enflasyon ve getiri beklentisi"
        description="Oranlar yıllıktır. MİVO’nun oranları boşsa iskonto oranı alınır."
        fields={[
          ['inflationRate', 'Enflasyon oranı', 'yuzde'],
          ['flowBasis', 'Akışların fiyat temeli', { labels: FLOW_BASIS_LABELS }],
          ['financeRate', 'Finansman oranı', 'yuzde'],
          ['reinvestRate', 'Yeniden yatırım oranı', 'yuzde'],
          ['targetReturn', 'Hedef getiri', 'yuzde'],
        ]}
      >
        <SavedCaseField
          kind="wacc"
          label="Hedef getiriyi WACC dosyasından al"
          value={target && target.text === form.values.targetReturn ? target.accepted.source.id : ''}
          onPick={takeWacc}
        />
      </FieldGroup>
      <FieldGroup
        form={form}
        title="Senaryolar"
        description="Baz senaryoya göre değişimi yazın: −10, onda bir azalma demektir."
        fields={[...scenarioFields('kotu', 'Kötü'), ...scenarioFields('iyi', 'İyi')]}
      >
        <Fields
          narrow
          form={form}
          fields={[
            ['wKotu', 'Kötü olasılık', 'yuzde'],
            ['wBaz', 'Baz olasılık', 'yuzde'],
            ['wIyi', 'İyi olasılık', 'yuzde'],
          ]}
        />
      </FieldGroup>
    </>
  );
}

/**
 * The tax rate is drawn and read in itemised mode alone, so the target names that mode beside the
 * field.
 */
const TAX = { field: 'taxRate', also: { mode: 'kalem' } };

/**
 * `valuesFrom` and `toAnalysis` are inverse directions over the same field names; a new input
 * needs a line in both, and a field in the form.
 */
const tool: ToolDefinition<'fizibilite'> = {
  kind: 'fizibilite',
  explain:
    'Bir yatırımın getireceği nakdi bugünkü değerine indirger. NBD pozitifse yatırım, iskonto oranının üstünde kazandırır; İVO ise NBD’yi sıfırlayan orandır. Akışları kalem kalem girebilir ya da her dönemin net akışını yazabilirsiniz.',
  defaults: FEASIBILITY_DEFAULTS,
  sample: YATIRIM_FIZIBILITE_ORNEK,
  valuesFrom: feasibilityValuesFrom,
  toAnalysis: toFeasibilityAnalysis,
  // Both tax figures land in the one tax field this tool has.
  targets: () => ({ taxRate: TAX, reducedTaxRate: TAX }),
  Form: FeasibilityForm,
  Details: FeasibilityDetails,
};

export const FizibilitePage = () => <ToolPage tool={tool} />;
