// What is decided about revenues and costs, and the files in which a period's exemption is worked out.
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import { notifySuccess } from '#kit/messages/toasts.ts';
import {
  teknokentGelirDegerlendir,
  teknokentGiderAtfet,
  teknokentHavuzKaydet,
  teknokentHesapKaydet,
} from '#shared/contracts/tesvik/teknokent/calculations.ts';
import type {
  TeknokentIstisnaView,
  TeknokentProjelerView,
} from '#shared/contracts/tesvik/teknokent/views.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { TGB_MIN_RATIONALE_LENGTH } from '#shared/tesvik/teknokent/keys.ts';
import {
  TGB_ANSWER_LABELS,
  TGB_COST_CLASS_LABELS,
  TGB_INCOME_CLASS_LABELS,
  TGB_KEY_KIND_LABELS,
  TGB_NATURE_LABELS,
  TGB_PLACE_LABELS,
  TGB_SCOPE_ANSWER_LABELS,
  TGB_TREATMENT_LABELS,
} from '#shared/tesvik/teknokent/records.ts';
import { SCOPE_OUTCOME_LABELS } from '#shared/tesvik/teknokent/scope.ts';
import { KURUM_TURU_ADLARI } from '#shared/vergi/corporation-kinds.ts';
import { choice } from '../arge/center-forms.ts';

/**
 * The row types are taken from the view contracts by index, so a change to a view's rows reaches
 * these forms at compile time.
 */
export type RevenueRow = TeknokentProjelerView['revenues']['rows'][number];
export type ExpenseRow = TeknokentProjelerView['expenses']['rows'][number];
export type FileRow = TeknokentIstisnaView['files'][number];
export type PoolRow = TeknokentIstisnaView['poolLines'][number];

/**
 * Builds the drawer for judging one revenue. The revenue's existing assessment is passed as `row`,
 * and the selectable activities and rights come from its project.
 */
export function assessmentForm({ projects }: TeknokentProjelerView, revenue: RevenueRow): ContractForm {
  // Only an active registration counts; one of the same project with another status is passed
  // over. When none is found the form still opens, with no activities or rights to choose from.
  const project = projects.find(
    ({ registration }) => registration.projectId === revenue.projectId && registration.status === 'aktif',
  );
  // Makes an optional select from related records and offers only the active ones. `satisfies`
  // checks the shape against `ContractField` while keeping the narrower inferred type.
  const linked = (
    key: string,
    label: string,
    rows: readonly { id: string; status: string; name: string }[],
  ) =>
    ({
      key,
      label,
      kind: 'select',
      emptyLabel: 'Seçilmedi',
      options: rows
        .filter(({ status }) => status === 'aktif')
        .map(({ id, name }) => ({ value: id, label: name })),
    }) satisfies ContractField;
  // Rights carry a `title` where `linked` reads a `name`, so the title is copied over.
  const rights = project?.ipRights.map((right) => ({ ...right, name: right.title })) ?? [];
  // The last argument of `choice` is the starting value. Here it is 'belirsiz' throughout, so a
  // question nobody touched goes out as undecided and not as an answer in favour of the exemption.
  return {
    contract: teknokentGelirDegerlendir,
    row: revenue.assessment,
    title: 'Geliri değerlendir',
    description:
      'Gelir, ancak bütün sorular belgeyle cevaplandığında istisna kapsamında sayılır. Bilmediğiniz soruyu "Belirsiz" bırakın.',
    context: `${revenue.projectCode} · ${revenue.label}`,
    submitLabel: 'Değerlendirmeyi kaydet',
    saved: 'Gelir değerlendirmesi kaydedildi.',
    width: 760,
    // The ids are not among the fields; they are added to the payload when the form is read.
    fixed: () => ({ companyId: revenue.companyId, revenueId: revenue.revenueId }),
    onSaved(answer) {
      // Parsing with the contract's output schema gives the answer its type, and throws if the
      // shape doesn't match.
      const { outcome, question } = teknokentGelirDegerlendir.output.parse(answer).result;
      // `question` is appended only when there is one. Otherwise the toast holds just the outcome,
      // without a trailing space.
      notifySuccess([`Sonuç: ${SCOPE_OUTCOME_LABELS[outcome]}.`, question].filter(Boolean).join(' '));
    },
    fields: [
      linked('activityId', 'Onaylı faaliyet', project?.activities ?? []),
      linked('ipRightId', 'Fikrî hak', rights),
      choice('incomeClass', 'Gelirin sınıfı', TGB_INCOME_CLASS_LABELS, 'belirsiz'),
      choice('nature', 'İşin niteliği', TGB_NATURE_LABELS, 'belirsiz'),
      choice('place', 'Çalışmanın yeri', TGB_PLACE_LABELS, 'belirsiz'),
      choice('approvedScope', 'Onaylı kapsam', TGB_SCOPE_ANSWER_LABELS, 'belirsiz'),
      {
        key: 'basisRef',
        label: 'Kapsamın dayanağı',
        kind: 'text',
        wide: true,
        hint: 'İşin onaylı kapsamda olduğunu gösteren belge ve maddesi.',
      },
      choice('relatedPartyPurchase', 'Alıcı ilişkili kişi mi?', TGB_ANSWER_LABELS, 'belirsiz'),
      choice('purchasedIp', 'Hak satın mı alındı?', TGB_ANSWER_LABELS, 'belirsiz'),
      choice('rightsTransfer', 'Satışla haklar devrediliyor mu?', TGB_ANSWER_LABELS, 'belirsiz'),
      {
        key: 'verificationRef',
        label: 'Doğrulama (rapor, görüş)',
        kind: 'text',
        hint: 'İlişkili kişiye satışta ve proje bittikten sonraki gelirde gerekir.',
      },
    ],
  };
}

/**
 * The one condition for showing the key fields and for demanding a rationale. Keeping it in a
 * single place stops the two from drifting apart.
 */
const isShared = ({ treatment }: RecordFormValues) => treatment === 'ortak';

/**
 * Gives a message, or false when there is nothing to report. Length is measured after trimming, so
 * a rationale of ten spaces counts as 0 characters. The `isShared` test comes first because a cost
 * that isn't shared must not be refused over a field the user can't see.
 */
const asksRationale = (values: RecordFormValues) => ({
  keyRationale:
    isShared(values) &&
    String(values.keyRationale ?? '').trim().length < TGB_MIN_RATIONALE_LENGTH &&
    `Gerekçe zorunludur: paylaştırmanın nedenini en az ${TGB_MIN_RATIONALE_LENGTH} karakterle yazın.`,
});

/**
 * Used by both the attribution and the pool line form. Visibility depends on the `treatment`
 * value, so a form that includes these fields must have a `treatment` field too. Once the cost is
 * no longer shared the fields are hidden, and the key values typed earlier are sent as null.
 */
const KEY_FIELDS: readonly ContractField[] = [
  {
    ...choice('keyKind', 'Dağıtım anahtarı', TGB_KEY_KIND_LABELS, 'alan'),
    absent: 'Dağıtım anahtarı türünü seçin.',
    visibleWhen: isShared,
  },
  {
    key: 'keyNumerator',
    label: 'Pay (istisnalı faaliyetin)',
    kind: 'number',
    required: true,
    absent: 'Payı yazın.',
    visibleWhen: isShared,
  },
  {
    key: 'keyDenominator',
    label: 'Payda (toplam)',
    kind: 'number',
    required: true,
    absent: 'Paydayı yazın.',
    visibleWhen: isShared,
  },
  {
    key: 'keyRationale',
    label: 'Gerekçe',
    kind: 'textarea',
    required: true,
    wide: true,
    hint: 'Paylaştırmanın neden bu ölçüyle yapıldığını yazın.',
    visibleWhen: isShared,
  },
];

/**
 * Starts as a direct cost of the exempt activity, so the key fields stay hidden until the user
 * picks 'ortak'. An expense without an attribution has null as its `row` and opens with these
 * defaults.
 */
export const attributionForm = (expense: ExpenseRow): ContractForm => ({
  contract: teknokentGiderAtfet,
  check: asksRationale,
  row: expense.attribution,
  title: 'Gideri atfet',
  description:
    'Gider istisnalı faaliyete, vergiye tabi faaliyete ya da ortak olarak atfedilir. Ortak gider, amortisman, finansman gideri ve kur farkı gerekçeli bir dağıtım anahtarıyla paylaştırılır.',
  context: `${expense.projectCode} · ${expense.label}`,
  submitLabel: 'Atfı kaydet',
  saved: 'Gider atfı kaydedildi.',
  fixed: () => ({ companyId: expense.companyId, expenseId: expense.expenseId }),
  fields: [
    choice('costClass', 'Gider türü', TGB_COST_CLASS_LABELS, 'dogrudan_gider'),
    choice('treatment', 'Atıf', TGB_TREATMENT_LABELS, 'dogrudan_istisnali'),
    ...KEY_FIELDS,
  ],
});

/**
 * Adds a line when `row` is missing and edits it otherwise. Unlike in `attributionForm`, the
 * treatment starts as 'ortak', so the key fields are visible from the beginning. The amount is not
 * marked as required: an unknown amount is to be left blank, which is different from zero.
 */
export const poolLineForm = ({ id, companyId, title }: FileRow, row?: PoolRow): ContractForm => ({
  contract: teknokentHavuzKaydet,
  check: asksRationale,
  row,
  title: row ? 'Ortak gider kalemini düzenle' : 'Ortak gider kalemi ekle',
  description:
    'Projeye bağlanmayan şirket genelindeki gider, amortisman, finansman gideri ya da kur farkı. Tutarı bilinmiyorsa boş bırakın; sıfır yazmayın.',
  context: `Hesap dosyası: ${title}`,
  submitLabel: 'Kaydet',
  saved: 'Ortak gider kalemi kaydedildi.',
  // Ties the line to its calculation file; `id` is the file's id, not the line's.
  fixed: () => ({ companyId, calculationId: id }),
  fields: [
    {
      key: 'description',
      label: 'Açıklama',
      kind: 'text',
      required: true,
      wide: true,
      absent: 'Açıklamayı yazın.',
    },
    choice('costClass', 'Gider türü', TGB_COST_CLASS_LABELS, 'ortak_gider'),
    { key: 'amountMinor', label: 'Tutar', kind: 'money' },
    { key: 'documentNo', label: 'Belge numarası', kind: 'text' },
    choice('treatment', 'Atıf', TGB_TREATMENT_LABELS, 'ortak'),
    ...KEY_FIELDS,
  ],
});

/** `days` are those of the fiscal year. */
export function calculationForm(companyId: string, year: number, days: Days, row?: FileRow): ContractForm {
  // `hint` is added only when given, so a field without one lacks the property altogether.
  const money = (key: string, label: string, hint?: string): ContractField => ({
    key,
    label,
    kind: 'money',
    ...(hint && { hint }),
  });
  // The starting values describe a new file: for 2025 the name is '2025 istisna hesabı', and the
  // period covers the whole fiscal year, which need not match the calendar year.
  return {
    contract: teknokentHesapKaydet,
    row,
    title: row ? 'Hesap dosyasını düzenle' : 'Hesap dosyası aç',
    description:
      'Bir dönemin istisna kazancı ve vergi etkisi bu dosyada hesaplanır. Ticari kârı bilmiyorsanız boş bırakın; sıfır varsayılmaz.',
    submitLabel: row ? 'Güncelle' : 'Dosyayı aç',
    saved: row ? 'Hesap dosyası güncellendi.' : 'Hesap dosyası açıldı.',
    width: 720,
    // Of the money fields below, only the book profit is marked `signed`, because a loss is
    // entered there as a negative amount. None of them is required, so a figure the user doesn't
    // know can stay blank.
    fixed: () => ({ companyId }),
    fields: [
      {
        key: 'title',
        label: 'Dosyanın adı',
        kind: 'text',
        required: true,
        wide: true,
        initial: `${year} istisna hesabı`,
        absent: 'Dosyanın adını yazın.',
      },
      {
        key: 'periodFrom',
        label: 'Dönem başlangıcı',
        kind: 'date',
        required: true,
        initial: days.startDate,
        absent: 'Dönem başlangıcını seçin.',
      },
      {
        key: 'periodTo',
        label: 'Dönem bitişi',
        kind: 'date',
        required: true,
        initial: days.endDate,
        absent: 'Dönem bitişini seçin.',
      },
      choice('corporateType', 'Kurum türü', KURUM_TURU_ADLARI, 'genel'),
      { ...money('bookProfitMinor', 'Ticari bilanço kârı', 'Zararı eksi yazın.'), signed: true },
      money(
        'kkegMinor',
        'Kanunen kabul edilmeyen giderler',
        'Teknokent faaliyetinin zararı hariç; onu hesap ekler.',
      ),
      money('pastLossesMinor', 'Geçmiş yıl zararları', 'Yalnız son beş yıldan kalan (KVK md. 9).'),
      money('otherDeductibleMinor', 'Asgari vergiden de düşülen diğer istisnalar'),
      money('otherNonDeductibleMinor', 'Asgari vergiden düşülmeyen diğer istisnalar'),
    ],
  };
}
