/*
 * Draws the parts of the wizard's form: place, investment, declarations and the optional present
 * value comparison. No step holds state: each draws from `values` and sends its edits through
 * `set` as partial changes. Amounts, the rate and the region stay text here; `readEligibility` in
 * values.ts converts them and produces the messages shown beside the fields. The place step also
 * runs `placeSummary` on each render, so its badges follow the typing before any evaluation is
 * run.
 */
import { CheckField, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import type { FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { MoneyField, PercentField } from '#kit/fields/typed-fields.tsx';
import { FormBolumu } from '#kit/fields/uyum-fields.tsx';
import { chosenOf, labelOptions } from '#kit/form/label-options.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { TesvikReference } from '#shared/contracts/tesvik/uygunluk/eligibility.ts';
import { INVESTMENT_KIND_LABELS, INVESTMENT_KINDS } from '#shared/tesvik/veri/investment-kinds.ts';
import { TECHNOLOGY_CLASSES, TESVIK_TECHNOLOGY_LABELS } from '#shared/tesvik/veri/technology-classes.ts';
import { type EligibilityFlag, type EligibilityValues, placeSummary } from './values.ts';

/**
 * Shared by the four steps, so a parent can hand the same props to whichever one it shows; a step
 * takes only what it needs. The place and declaration steps ignore `errors`, because
 * `readEligibility` marks only the investment amount, the taxable base and the discount rate.
 */
export interface StepProps {
  values: EligibilityValues;
  /**
   * Keyed by the field names of `values`; a field without an entry gets no message.
   */
  errors: FieldErrorMap;
  /**
   * Receives only the changed fields, such as `{ district: 'Kumlu' }`. The caller must merge them
   * over the current values, or the other fields would be lost.
   */
  set(change: Partial<EligibilityValues>): void;
  reference: TesvikReference;
}

/**
 * The values are strings because `EligibilityValues` keeps the region as text: the third option
 * stores '3', and values.ts turns it into the number 3. The empty string stands for no choice by
 * hand.
 */
const REGIONS = [1, 2, 3, 4, 5, 6].map((region) => ({ value: String(region), label: `${region}. bölge` }));
/**
 * Ties the province field to its `datalist`. It is an element id, so two place steps on one page
 * would clash.
 */
const PROVINCES = 'uygunluk-iller';

/**
 * The key is limited to the boolean fields of the form, so a misspelt name or a text field such as
 * 'province' fails to compile.
 */
type Flag = readonly [key: EligibilityFlag, label: string, hint?: string];

/**
 * Turns a list of flags into checkboxes bound by key: ticking 'electricity' sends `{ electricity:
 * true }`. It returns a bare array, so the surrounding element decides the layout.
 */
const Flags = ({ values, set, flags }: Pick<StepProps, 'values' | 'set'> & { flags: readonly Flag[] }) =>
  flags.map(([key, label, hint]) => (
    <CheckField
      key={key}
      label={label}
      hint={hint}
      checked={values[key]}
      onChange={(checked) => set({ [key]: checked })}
    />
  ));

/**
 * Shows what the reference tables say of the typed place, beside the fields rather than in them:
 * nothing here changes the form.
 */
function PlaceLine({ values, reference }: Pick<StepProps, 'values' | 'reference'>) {
  // Computed afresh from the text on each render and kept nowhere, so the badges cannot fall
  // behind the fields.
  const place = placeSummary(values, reference);
  const { province, district } = values;
  // The badges are decided independently. 'Atlantis' with region '4' gives "4. bölge (elle
  // seçildi)" and the warning about the unknown province, but no EK-5 badge, since `ek5Match` is
  // null. With no province and no region only the neutral badge remains. The expiry is looked at
  // only inside the earthquake badge, because `earthquakeExpired` says nothing about the province
  // itself. `aria-live` lets screen readers announce the changes during typing.
  return (
    <div aria-live="polite" className="flex flex-wrap gap-2">
      {place.region === null ? (
        <StatusBadge tone="neutral" label="Bölge belirlenmedi" />
      ) : (
        <StatusBadge
          tone="info"
          label={`${place.region}. bölge${place.provinceRecognized ? '' : ' (elle seçildi)'}`}
        />
      )}
      {province.trim() && !place.provinceRecognized && (
        <StatusBadge tone="warning" label="İl EK-2 tablosunda bulunamadı" />
      )}
      {place.ek5Match !== null && (
        <StatusBadge
          tone={place.ek5Match ? 'success' : 'neutral'}
          label={`${district.trim()} EK-5 listesinde ${place.ek5Match ? 'var' : 'yok; Bakanlık kaydından teyit edin'}`}
        />
      )}
      {place.earthquake && (
        <StatusBadge
          tone={place.earthquakeExpired ? 'neutral' : 'warning'}
          label={
            place.earthquakeExpired
              ? 'Deprem bölgesi düzenlemesinin süresi geçti'
              : 'Deprem bölgesi düzenlemesi olan il'
          }
          description={reference.earthquake.note}
        />
      )}
    </div>
  );
}

/**
 * Collects the place both as text and as ticks. The province is free text: the `datalist` only
 * suggests names, so an unknown one is kept and reported by `PlaceLine` instead of being refused.
 * A region chosen by hand gives way once the province is recognised.
 */
export function PlaceStep({ values, set, reference }: StepProps) {
  // The ticks are separate declarations that `placeSummary` does not read. Ticking 'ek5District'
  // therefore leaves the EK-5 badge as it was; the tick travels to the evaluation on its own.
  return (
    <>
      <div className="grid gap-4 sm:grid-cols-3">
        <TextField
          label="İl"
          list={PROVINCES}
          maxLength={60}
          value={values.province}
          onChange={(province) => set({ province })}
        />
        <datalist id={PROVINCES}>
          {reference.provinces.map(({ name }) => (
            <option key={name} value={name} />
          ))}
        </datalist>
        <TextField
          label="İlçe"
          maxLength={60}
          value={values.district}
          onChange={(district) => set({ district })}
        />
        <SelectField
          label="Bölge"
          hint="Yalnız il yazılmadıysa kullanılır."
          emptyLabel="İlden gelsin"
          options={REGIONS}
          value={values.region}
          onChange={(region) => set({ region })}
        />
      </div>
      <PlaceLine {...{ values, reference }} />
      <div className="grid gap-3 sm:grid-cols-2">
        <Flags
          {...{ values, set }}
          flags={[
            ['inIstanbul', "Yatırım İstanbul'da", 'Yalnız il yazılmadıysa kullanılır.'],
            ['industrialZone', 'OSB veya endüstri bölgesi içinde'],
            [
              'ek5District',
              'İlçe EK-5 listesinde',
              'Listede bulunamayan ama Bakanlıkça teyit edilen ilçe için.',
            ],
            [
              'earthquakeZone',
              'İlçe deprem bölgesi kapsamında',
              'Program yalnız ili bilir; ilçeyi teyit edin.',
            ],
          ]}
        />
      </div>
    </>
  );
}

/**
 * Undefined for an empty or unknown clause, which makes the caller fall back to its general hint.
 */
const chosenTopic = ({ priorityTopics }: TesvikReference, clause: string) =>
  priorityTopics.find((topic) => topic.clause === clause);

/**
 * Collects the amount, the kind of investment and its classification; of these only the amount is
 * required and can show an error.
 */
export function InvestmentStep({ values, errors, set, reference }: StepProps) {
  // Values coming back from the kind and technology selects are checked against the known lists,
  // and anything else becomes 'komple_yeni' or 'diger', the same defaults as in `EMPTY_VALUES`.
  // Choosing a priority clause also ticks `priorityTopicDeclared`. Clearing it sends `{
  // priorityClause: '' }` alone, because spreading an empty string adds no keys, so the tick stays
  // until the user removes it in the declaration step.
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <MoneyField
        label="Sabit yatırım tutarı"
        currency="TRY"
        required
        hint="Arazi-arsa ve amortismana tabi olmayan kalemler hariç, belgeye esas toplam sabit yatırım."
        value={values.investment}
        error={errors.investment}
        onChange={(investment) => set({ investment })}
      />
      <SelectField
        label="Yatırım cinsi"
        hint="Bazı sektörler yalnız belirli yatırım cinslerinde desteklenir."
        options={labelOptions(INVESTMENT_KIND_LABELS)}
        value={values.investmentKind}
        onChange={(kind) => set({ investmentKind: chosenOf(INVESTMENT_KINDS, kind) ?? 'komple_yeni' })}
      />
      <TextField
        label="NACE kodu"
        placeholder="25.99"
        maxLength={12}
        hint="Kod yüksek / orta-yüksek teknoloji listesindeyse sınıf otomatik uygulanır."
        value={values.naceCode}
        onChange={(naceCode) => set({ naceCode })}
      />
      <SelectField
        label="Teknoloji sınıfı (beyan)"
        options={labelOptions(TESVIK_TECHNOLOGY_LABELS)}
        value={values.declaredTechnology}
        onChange={(technology) =>
          set({ declaredTechnology: chosenOf(TECHNOLOGY_CLASSES, technology) ?? 'diger' })
        }
      />
      <SelectField
        className="sm:col-span-2"
        label="Öncelikli yatırım konusu (Karar md. 9/1)"
        emptyLabel="— listede değil / bilmiyorum —"
        hint={
          chosenTopic(reference, values.priorityClause)?.conditionNote ??
          'Yatırımınız listedeki bir bende giriyorsa seçin; motor bent şartıyla birlikte değerlendirir.'
        }
        options={reference.priorityTopics.map(({ clause, title }) => ({
          value: clause,
          label: `(${clause}) ${title}`,
        }))}
        value={values.priorityClause}
        onChange={(priorityClause) =>
          set({ priorityClause, ...(priorityClause && { priorityTopicDeclared: true }) })
        }
      />
    </div>
  );
}

/**
 * Groups the ticks that rest on the user's word. They reach the evaluation unchanged, as
 * `readEligibility` copies them without checks. The priority tick may already be set by the clause
 * chosen in `InvestmentStep`, and removing it here does not clear that clause.
 */
export const DeclarationStep = ({ values, set }: StepProps) => (
  <>
    <p className="text-muted text-sm">
      Aşağıdaki işaretler kullanıcı beyanıdır; ürün (GTİP) listeleri ve ilin Yerel Yatırım Konuları Bakanlık
      verileriyle doğrulanmadan kesin uygunluk verilmez.
    </p>
    <FormBolumu baslik="Konu beyanları">
      <Flags
        {...{ values, set }}
        flags={[
          ['priorityTopicDeclared', 'Yatırım konusu öncelikli / stratejik listede (beyan)'],
          ['localTopicDeclared', 'Yatırım konusu ilin Yerel Yatırım Konuları Listesinde (beyan)'],
        ]}
      />
    </FormBolumu>
    <FormBolumu baslik="Vergi indirimi engelleri">
      <Flags
        {...{ values, set }}
        flags={[
          ['usedAssets', 'Kullanılmış komple tesis veya kullanılmış / yenileştirilmiş makine içeriyor'],
          [
            'electricity',
            'Elektrik üretim / dağıtım / depolama yatırımı',
            'Yalnız hedef yatırımlarda vergi indirimini engeller.',
          ],
          ['financeInsurance', 'Finans veya sigortacılık kurumu'],
          ['buildOperateModel', 'Yap-İşlet / Yap-İşlet-Devret / rödovans modeli'],
        ]}
      />
    </FormBolumu>
    <FormBolumu baslik="Harcama">
      <Flags
        {...{ values, set }}
        flags={[
          [
            'preApplicationSpending',
            'Müracaat tarihinden önce harcama yapıldı',
            'Müracaattan önceki harcamalar hiçbir desteğe esas alınmaz.',
          ],
        ]}
      />
    </FormBolumu>
  </>
);

/**
 * Both fields may stay empty, but one without the other stops the run. The message about the
 * missing half is put on the taxable base, even when the base is the half that was filled in,
 * unless that field already has a message of its own.
 */
export const ComparisonStep = ({ values, errors, set }: StepProps) => (
  <>
    <p className="text-muted text-sm">
      İsteğe bağlı: yıllık beklenen matrah ve iskonto oranını yazarsanız her programın katkısı yıllık vergi
      tasarrufu kadar dönem dönem kullanılır ve bugünkü değerleri karşılaştırılır. İkisi birlikte
      yazılmalıdır; yazılmazsa karşılaştırma yapılmaz.
    </p>
    <div className="grid gap-4 sm:grid-cols-2">
      <MoneyField
        label="Yıllık beklenen matrah"
        currency="TRY"
        hint="İndirimli orana tabi tutulabilecek yıllık kurum kazancı."
        value={values.annualTaxableBase}
        error={errors.annualTaxableBase}
        onChange={(annualTaxableBase) => set({ annualTaxableBase })}
      />
      <PercentField
        label="İskonto oranı"
        hint="Yıllık oran yazın (örneğin 40)."
        value={values.discountRate}
        error={errors.discountRate}
        onChange={(discountRate) => set({ discountRate })}
      />
    </div>
  </>
);
