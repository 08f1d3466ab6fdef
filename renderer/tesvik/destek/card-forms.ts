// The form of what stands on a programme card: each kind of record has fields of its own.
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import {
  type DestekCatalogDetail,
  destekKatalogEkKaydet,
  type ProgramKarti,
} from '#shared/contracts/tesvik/destek/catalogue-entries.ts';
import {
  CRITERION_KIND_LABELS,
  DOC_PHASE_LABELS,
  DOC_REQUIREMENT_LABELS,
  SUPPORT_KIND_LABELS,
  TKD_DEADLINE_LABELS,
} from '#shared/tesvik/destek/catalogue.ts';
import { CRITERION_EVALUATORS, YES_NO_FACTS } from '#shared/tesvik/destek/program/criterion-evaluators.ts';
import { VERIFICATION_STATE_LABELS } from '#shared/tesvik/destek/support-records.ts';
import { KOS_EXCEPTION_LABELS } from '#shared/tesvik/kosgeb/codes.ts';
import { labelOptions } from '#shared/text/options.ts';
import { choice } from '../arge/center-forms.ts';
import type { CardEntry } from './card-entries.ts';

/**
 * Being a Record over DestekCatalogDetail, it stops compiling when a kind is added without a name.
 * Both the new and the edit form take their wording from here.
 */
export const EK_TARGETS: Readonly<Record<DestekCatalogDetail, string>> = {
  kademe: 'Kademe kuralı (proje sayısı sayımı)',
  'kademe-satiri': 'Kademe satırı (oran ve tavan)',
  belge: 'Belge gerekliliği',
  olcut: 'Başvuru ölçütü',
  kosul: 'Destek koşulu',
  'son-tarih': 'Çağrı son tarihi',
};

/**
 * Offers active versions alone, so a new entry can't be put on an archived one through this list.
 * The programme code leads the label because versions of different programmes stand in the same
 * list.
 */
const versionOptions = (cards: readonly ProgramKarti[]) =>
  cards.flatMap(({ program, versions }) =>
    versions
      .filter(({ version }) => version.status === 'aktif')
      .map(({ version }) => ({ value: version.id, label: `${program.code} · ${version.versionLabel}` })),
  );

/**
 * Calls hang under versions, so two levels are flattened to reach them. The value is the call's
 * id, since a deadline belongs to a call and not directly to a version.
 */
const callOptions = (cards: readonly ProgramKarti[]) =>
  cards.flatMap(({ program, versions }) =>
    versions.flatMap(({ calls }) =>
      calls.map(({ call }) => ({ value: call.id, label: `${program.code} · ${call.title}` })),
    ),
  );

/**
 * Built from the evaluators themselves, so a criterion added there appears here without another
 * edit. The hint in brackets tells what to type into the separate paramText field.
 */
const criterionOptions = Object.entries(CRITERION_EVALUATORS).map(([value, { label, paramHint }]) => ({
  value,
  label: paramHint ? `${label} (${paramHint})` : label,
}));

/**
 * The keys that mistakesOf tests for digits. `kind: 'integer'` in FIELDS doesn't enter a field
 * into that test, so a new whole-number field has to be named here as well.
 */
const WHOLE_NUMBERS = ['tierNo', 'fromCount', 'toCount', 'termMonths', 'durationMonths'];

/** The fields of all kinds of records, each with the kinds that have it. */
const FIELDS: readonly (ContractField & { of: readonly DestekCatalogDetail[] })[] = [
  { of: ['kademe'], key: 'appliesFrom', label: 'Bu tarihten sonra açılan çağrılarda', kind: 'date' },
  {
    of: ['kademe'],
    key: 'countFromDate',
    label: 'Sayımın başladığı tarih',
    kind: 'date',
    hint: 'Sözleşmesi daha eski projeler sayılmaz.',
  },
  {
    of: ['kademe'],
    key: 'excludedProgramCodes',
    label: 'Sayılmayan programlar',
    kind: 'text',
    hint: 'Program kodlarını virgülle ayırın.',
  },
  {
    of: ['kademe'],
    key: 'supplierOnlyProgramCodes',
    label: 'Yalnız tedarikçiyse sayılan programlar',
    kind: 'text',
    hint: 'Program kodlarını virgülle ayırın.',
  },
  { of: ['kademe-satiri'], key: 'tierNo', label: 'Kademe', kind: 'integer', required: true },
  {
    of: ['kademe-satiri'],
    key: 'fromCount',
    label: 'İlk proje sırası',
    kind: 'integer',
    required: true,
  },
  {
    of: ['kademe-satiri'],
    key: 'toCount',
    label: 'Son proje sırası',
    kind: 'integer',
    hint: 'Boşsa üst sınır yoktur.',
  },
  { of: ['belge'], ...choice('phase', 'Aşama', DOC_PHASE_LABELS) },
  { of: ['belge'], key: 'code', label: 'Belge kodu', kind: 'text', required: true },
  {
    of: ['olcut'],
    key: 'code',
    label: 'Ölçüt',
    kind: 'combo',
    required: true,
    options: criterionOptions,
    hint: 'Listedekiler kendiliğinden değerlendirilir; başka bir kod elle kontrol edilir.',
  },
  { of: ['olcut'], ...choice('kind', 'Ölçüt türü', CRITERION_KIND_LABELS) },
  { of: ['belge', 'olcut'], key: 'label', label: 'Ad', kind: 'text', required: true, wide: true },
  { of: ['belge'], ...choice('requirement', 'Gereklilik', DOC_REQUIREMENT_LABELS, 'zorunlu') },
  { of: ['belge'], key: 'conditionText', label: 'Ne zaman istenir', kind: 'text' },
  { of: ['belge'], key: 'templateVersion', label: 'Şablon sürümü', kind: 'text' },
  { of: ['belge'], key: 'officialUrl', label: 'Resmî bağlantı', kind: 'text' },
  { of: ['olcut'], key: 'paramText', label: 'Parametre', kind: 'text', hint: 'Sınır ya da virgüllü liste.' },
  {
    of: ['olcut'],
    key: 'exceptionFact',
    label: 'Muaf tutan durum',
    kind: 'select',
    emptyLabel: 'Muafiyet yok',
    options: labelOptions({ ...KOS_EXCEPTION_LABELS, ...YES_NO_FACTS }),
  },
  { of: ['olcut'], key: 'exceptionText', label: 'Muafiyetin metni', kind: 'text' },
  { of: ['kosul'], key: 'element', label: 'Destek unsuru', kind: 'text', required: true },
  { of: ['kosul'], ...choice('supportKind', 'Destek türü', SUPPORT_KIND_LABELS) },
  { of: ['kademe-satiri', 'kosul'], key: 'rateText', label: 'Destek oranı', kind: 'percent' },
  { of: ['kademe-satiri', 'kosul'], key: 'capMinor', label: 'Üst sınır', kind: 'money' },
  { of: ['kosul'], key: 'lowerLimitMinor', label: 'Alt sınır', kind: 'money' },
  { of: ['kosul'], key: 'termMonths', label: 'Vade (ay)', kind: 'integer' },
  { of: ['kosul'], key: 'durationMonths', label: 'Destek süresi (ay)', kind: 'integer' },
  { of: ['kosul'], key: 'scoreText', label: 'Destek puanı', kind: 'text' },
  { of: ['kosul'], key: 'noteText', label: 'Not', kind: 'textarea', wide: true },
  { of: ['son-tarih'], ...choice('kind', 'Son tarihin konusu', TKD_DEADLINE_LABELS, 'basvuru') },
  {
    of: ['son-tarih'],
    key: 'dueOn',
    label: 'Son tarih',
    kind: 'date',
    required: true,
    absent: 'Son tarihi seçin.',
  },
  {
    of: ['kademe', 'belge', 'olcut', 'kosul', 'son-tarih'],
    key: 'sourceRef',
    label: 'Dayanak (belge, madde)',
    kind: 'text',
    wide: true,
  },
  { of: ['kademe'], key: 'documentVersion', label: 'Belge sürümü', kind: 'text' },
  { of: ['kademe', 'belge'], key: 'accessedOn', label: 'Kaynağa erişim tarihi', kind: 'date' },
  {
    of: ['kademe', 'olcut', 'kosul'],
    ...choice('verification', 'Doğrulama', VERIFICATION_STATE_LABELS, 'dogrulanmali'),
    hint: 'Yalnız kaynağıyla karşılaştırılmış kayıt hesaba girer.',
  },
];

/**
 * Returns a message or false for each tested key. The tested fields are those in WHOLE_NUMBERS
 * that also belong to the target: tierNo, fromCount and toCount for a tier row, termMonths and
 * durationMonths for a term, none for the other kinds.
 */
function mistakesOf(target: DestekCatalogDetail, values: RecordFormValues) {
  // A missing value counts as empty text and a number as its digits, so the tests below can treat
  // them alike.
  const typed = (key: string) => String(values[key] ?? '').trim();
  // Filtering by target matters because a message for a field the form doesn't have would point at
  // nothing the user can fill in.
  const numbers = FIELDS.filter(
    ({ key, of }) => WHOLE_NUMBERS.includes(key) && of.some((own) => own === target),
  );
  // A blank required field gets the first message. A blank optional one passes, because the
  // pattern also matches empty text; "12" passes too, while "-1" and "2,5" are refused. The rate
  // is tested by hand because tiers and terms share one field definition: a tier must have a rate,
  // a term may go without.
  return {
    ...Object.fromEntries(
      numbers.map(({ key, required }) => [
        key,
        (!typed(key) && required && 'Bu alan zorunludur.') ||
          (!/^\d*$/.test(typed(key)) && 'Tam sayı olmalıdır.'),
      ]),
    ),
    rateText: target === 'kademe-satiri' && !typed('rateText') && 'Oranı yazın.',
  };
}

/**
 * New and edited entries go through the same contract, so they share its warning and width. Both
 * forms spread this first and then add their own title, context and button text.
 */
const COMMON = {
  contract: destekKatalogEkKaydet,
  description: 'Dayanağı yazılmamış ya da doğrulanmamış oran, tarih ve eşik gösterilir ama hesaba girmez.',
  width: 720,
} as const;

/**
 * The order in FIELDS is the order on the form. `of` is taken off because it serves the selection
 * here and isn't part of a ContractField. Keys such as `code`, `kind` and `label` serve more than
 * one kind of record, some with several definitions, so two definitions of one key must not share
 * a target, or the form would get the field twice.
 */
const fieldsOf = (target: DestekCatalogDetail): ContractField[] =>
  FIELDS.filter(({ of }) => of.includes(target)).map(({ of: _of, ...field }) => field);

/**
 * The first field picks the parent: a call for a deadline, a programme version for the other
 * kinds. What follows depends on the target alone, so the same field list serves the edit form.
 */
export const newEntryForm = (target: DestekCatalogDetail, cards: readonly ProgramKarti[]): ContractForm => ({
  ...COMMON,
  title: 'Karta kayıt ekle',
  context: EK_TARGETS[target],
  submitLabel: 'Kaydı ekle',
  saved: 'Kayıt eklendi.',
  // The target is settled before the form opens and has no field, so it has to be supplied here
  // for the record's kind to be known.
  fixed: () => ({ target }),
  // The target is closed over because the typed values alone don't tell which kind's rules apply.
  check: (values) => mistakesOf(target, values),
  fields: [
    target === 'son-tarih'
      ? {
          key: 'callId',
          label: 'Çağrı',
          kind: 'select',
          required: true,
          wide: true,
          absent: 'Çağrıyı seçin.',
          options: callOptions(cards),
        }
      : {
          key: 'versionId',
          label: 'Program sürümü',
          kind: 'select',
          required: true,
          wide: true,
          absent: 'Program sürümünü seçin.',
          options: versionOptions(cards),
        },
    ...fieldsOf(target),
  ],
});

/** Keeps what the form doesn't show. */
export function entryForm({ target, title, record }: CardEntry): ContractForm {
  // Widens the record so that fields belonging to some kinds can be read by name. One that this
  // kind lacks comes out as undefined.
  const stored: Readonly<Record<string, unknown>> = { ...record };
  // The code lists are stored as arrays but edited as text: ['A', 'B'] is shown as "A, B". Other
  // values pass through untouched.
  const listed = (value: unknown) => (Array.isArray(value) ? value.join(', ') : value);
  // Evens out the spacing around commas, so "A,B" and "A , B" both become "A, B", the spelling
  // that `listed` gives the stored list. Values that aren't text, such as the undefined of a kind
  // without lists, are left alone.
  const codes = (value: unknown) => (typeof value === 'string' ? value.split(/\s*,\s*/).join(', ') : value);
  // The row starts as the whole record, which keeps its id and version, and then has the two lists
  // replaced by text. The order counts: spreading the record last would put the arrays back.
  return {
    ...COMMON,
    row: {
      ...record,
      excludedProgramCodes: listed(stored.excludedProgramCodes),
      supplierOnlyProgramCodes: listed(stored.supplierOnlyProgramCodes),
    } as ContractForm['row'],
    // Gives typed lists the same spelling as the stored ones, so that a difference in spaces alone
    // doesn't make two equal lists look different.
    changed: ({ excludedProgramCodes, supplierOnlyProgramCodes }) => ({
      excludedProgramCodes: codes(excludedProgramCodes),
      supplierOnlyProgramCodes: codes(supplierOnlyProgramCodes),
    }),
    title: `${EK_TARGETS[target]}: düzenle`,
    context: title,
    submitLabel: 'Güncelle',
    saved: 'Kayıt güncellendi.',
    // Carries over stored values that have no field in FIELDS, so that an edit doesn't drop them.
    // The parent ids are among them, which also keeps the entry with its version or call. `label`
    // is added for deadlines alone: criteria and documents have a field for it, and the stored
    // text would compete with what the user typed. For the other kinds, spreading false adds
    // nothing.
    fixed: () => ({
      target,
      versionId: stored.versionId,
      callId: stored.callId,
      multiplierText: stored.multiplierText,
      capCurrency: stored.capCurrency,
      ...(target === 'son-tarih' && { label: stored.label }),
    }),
    // The same rules as for a new entry, so an edit can't blank a tier's rate or put text into a
    // whole-number field.
    check: (values) => mistakesOf(target, values),
    fields: fieldsOf(target),
  };
}
