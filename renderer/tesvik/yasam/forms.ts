// The forms of what is recorded under an incentive certificate.
import { todayLocal } from '#kit/fields/today.ts';
import { NAMED_CURRENCIES } from '#kit/form/currency-options.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import type { TesvikHarcamasi } from '#shared/contracts/tesvik/yatirim/certificates.ts';
import {
  type YasamDestegi,
  type YasamIstihdami,
  type YasamMakinesi,
  yasamEmploymentSave,
  yasamEventAdd,
  yasamLinkAdd,
  yasamMachineSave,
  yasamSupportSave,
} from '#shared/contracts/tesvik/yatirim/yasam-records.ts';
import type { YasamDongusu } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { SUPPORT_AMOUNT_LABELS } from '#shared/tesvik/veri/support-amounts.ts';
import { MACHINE_ORIGIN_LABELS, PAID_IN_LABELS } from '#shared/tesvik/yatirim/records.ts';
import {
  EVENTS_AFTER_CANCELLATION,
  LIFECYCLE_EVENT_KINDS,
  LIFECYCLE_EVENT_LABELS,
  OFFICIAL_EVENT_KINDS,
} from '#shared/tesvik/yatirim/yasam/event-kinds.ts';
import { SUPPORT_LINK_KINDS, type SupportLinkKind } from '#shared/tesvik/yatirim/yasam/link-kinds.ts';
import {
  SUPPORT_TYPE_BY_CODE,
  SUPPORT_TYPE_DEFINITIONS,
} from '#shared/tesvik/yatirim/yasam/support-types.ts';
import { choice } from '../arge/center-forms.ts';

/**
 * The certificate as the lifecycle view carries it, so a panel can pass on what it has already
 * loaded.
 */
type Certificate = YasamDongusu['certificate'];

/**
 * Shown by the panels as the reason why an action is disabled. Events are the exception: they can
 * still be added, and `eventForm` narrows their kinds instead.
 */
export const CLOSED_CERTIFICATE =
  'İptal edilmiş belgeye yeni kayıt eklenemez; yalnız iptal kararı ve geri alma olayı eklenebilir.';

/**
 * One shared object closes the machine, employment, support and link forms. Changing it changes
 * all four; the event form has its own description field.
 */
const NOTE: ContractField = { key: 'note', label: 'Not', kind: 'textarea', wide: true };

/**
 * What the forms of one certificate have in common: the line that names it and the ids that are
 * sent along. The form that spreads this has no field for either id, so without `fixed` the record
 * would belong to no certificate.
 */
const under = ({ id, companyId, certificateNo }: Certificate) => ({
  context: `Belge: ${certificateNo}`,
  // A function because the form asks for the fixed values when it is read, and may pass the typed
  // values. These two don't depend on them.
  fixed: () => ({ companyId, certificateId: id }),
});

/**
 * Builds a visibility test for a field from the kinds it belongs to. Before a kind is chosen the
 * value becomes a string that is in none of the lists, so the field stays hidden.
 */
const hasKind =
  (kinds: readonly string[]) =>
  ({ kind }: RecordFormValues) =>
    kinds.includes(String(kind));

/**
 * A cancelled certificate still takes events, but only those of the shorter list. There is no row
 * to pass, because events are added here and not edited.
 */
export function eventForm(certificate: Certificate): ContractForm {
  // What is ready for E-TUYS is marked in its own list.
  const kinds = (certificate.status === 'iptal' ? EVENTS_AFTER_CANCELLATION : LIFECYCLE_EVENT_KINDS).filter(
    (kind) => kind !== 'etuys_hazir',
  );
  // The reference number is visible for every kind, since an application has a number too; the
  // approval date appears only for official decisions. The amount shows for a revision, a
  // realisation notice and a clawback, the buyer only for a transfer.
  return {
    ...under(certificate),
    contract: yasamEventAdd,
    title: 'Olay ekle',
    description: 'Bakanlığın kararları, resmî onay numarası ve tarihi girilince tamam sayılır.',
    submitLabel: 'Olayı kaydet',
    saved: 'Olay kaydedildi.',
    fields: [
      {
        key: 'kind',
        label: 'Olay',
        kind: 'select',
        required: true,
        absent: 'Olay türünü seçin.',
        options: kinds.map((value) => ({ value, label: LIFECYCLE_EVENT_LABELS[value] })),
      },
      { key: 'eventDate', label: 'Olay tarihi', kind: 'date', required: true, initial: todayLocal() },
      {
        key: 'officialRef',
        label: 'Resmî onay / başvuru numarası',
        kind: 'text',
        hint: 'Başvuruda E-TUYS başvuru numarası.',
      },
      {
        key: 'officialDate',
        label: 'Resmî onay tarihi',
        kind: 'date',
        visibleWhen: hasKind(OFFICIAL_EVENT_KINDS),
      },
      { key: 'counterparty', label: 'Devralan', kind: 'text', visibleWhen: hasKind(['devir']) },
      {
        key: 'amountMinor',
        label: 'Tutar',
        kind: 'money',
        hint: 'Revizyonda belgenin yeni yatırım tutarı.',
        visibleWhen: hasKind(['revizyon', 'gerceklesme_bildirimi', 'geri_alma']),
      },
      { key: 'detail', label: 'Açıklama', kind: 'textarea', wide: true },
    ],
  };
}

/**
 * Both the visibility of the lira fields and the value that is sent go through this, so the two
 * can't disagree. ' chf ' becomes 'CHF'; a missing or blank currency becomes 'TRY'.
 */
const currencyOf = (typed: unknown) =>
  String(typed ?? '')
    .trim()
    .toUpperCase() || 'TRY';

/** `spending` is the purchase that the certificate's spendings already hold. */
export const machineForm = (
  certificate: Certificate,
  row?: YasamMakinesi,
  spending?: TesvikHarcamasi,
): ContractForm => ({
  ...under(certificate),
  contract: yasamMachineSave,
  row,
  title: row ? 'Makineyi düzenle' : 'Makine ekle',
  description: 'Belgenin yerli ve ithal makine listesindeki kalem.',
  submitLabel: row ? 'Güncelle' : 'Makineyi kaydet',
  saved: row ? 'Makine kalemi güncellendi.' : 'Makine kalemi eklendi.',
  width: 640,
  // The form has no field for the spending, so its link is set here. A row that is edited keeps
  // its own link, a new machine takes that of the given purchase, and one entered by hand gets
  // null.
  shape: (machine) => ({
    ...machine,
    currency: currencyOf(machine.currency),
    spendingId: row?.spendingId ?? spending?.id ?? null,
  }),
  known: spending && {
    description: spending.description,
    amountMinor: spending.amountMinor,
    currency: spending.currency,
    invoiceDate: spending.spentOn,
  },
  fields: [
    {
      key: 'description',
      label: 'Makine adı',
      kind: 'text',
      required: true,
      wide: true,
      absent: 'Makine adını yazın.',
    },
    choice('origin', 'Yerli / ithal', MACHINE_ORIGIN_LABELS),
    { key: 'quantity', label: 'Adet', kind: 'integer' },
    {
      key: 'amountMinor',
      label: 'Tutar',
      kind: 'money',
      required: true,
      absent: 'Makine tutarını yazın.',
    },
    {
      key: 'currency',
      label: 'Para birimi',
      kind: 'combo',
      options: NAMED_CURRENCIES,
      maxLength: 3,
      initial: 'TRY',
    },
    {
      key: 'amountTryMinor',
      label: 'TL karşılığı',
      kind: 'money',
      hint: 'Girilmezse tutar toplamlara katılmaz.',
      // Asked only for a foreign currency. A value typed before the currency went back to TRY
      // isn't sent: with '9' in this field and TRY as the currency, the payload holds null.
      visibleWhen: ({ currency }) => currencyOf(currency) !== 'TRY',
    },
    { key: 'gtip', label: 'GTİP', kind: 'text', maxLength: 20 },
    { key: 'invoiceNo', label: 'Fatura numarası', kind: 'text', section: 'Fatura ve ödeme' },
    { key: 'invoiceDate', label: 'Fatura tarihi', kind: 'date' },
    { key: 'paidMinor', label: 'Ödenen tutar', kind: 'money' },
    {
      key: 'paidIn',
      label: 'Ödemenin para birimi',
      kind: 'select',
      emptyLabel: 'Tutardan anlaşılsın',
      options: labelOptions(PAID_IN_LABELS),
      // The currency of the payment is a question only when the amount itself isn't in lira; left
      // empty, it is to be understood from the amount.
      visibleWhen: ({ currency }) => currencyOf(currency) !== 'TRY',
    },
    { key: 'paymentDate', label: 'Ödeme tarihi', kind: 'date' },
    NOTE,
  ],
});

/**
 * For a new count, `committed` fills in the number promised last time. A missing number leaves the
 * field empty, while 0 is kept as '0'. The date starts as today at the moment of the call, so
 * build the form when it is opened and don't keep it.
 */
export const employmentForm = (
  certificate: Certificate,
  { row, committed }: { row?: YasamIstihdami; committed?: number | undefined } = {},
): ContractForm => ({
  ...under(certificate),
  contract: yasamEmploymentSave,
  row,
  title: row ? 'İstihdam kaydını düzenle' : 'İstihdam kaydı ekle',
  description: 'Belgedeki taahhüdü, o gün fiilen çalışan sayısıyla karşılaştırır.',
  submitLabel: row ? 'Güncelle' : 'Kaydet',
  saved: row ? 'İstihdam kaydı güncellendi.' : 'İstihdam kaydı eklendi.',
  fields: [
    {
      key: 'asOfDate',
      label: 'Sayım tarihi',
      kind: 'date',
      required: true,
      absent: 'Sayım tarihini seçin.',
      initial: todayLocal(),
    },
    {
      key: 'committedCount',
      label: 'Taahhüt edilen çalışan',
      kind: 'integer',
      required: true,
      absent: 'Taahhüt edilen çalışan sayısını yazın.',
      initial: committed === undefined ? '' : String(committed),
    },
    {
      key: 'actualCount',
      label: 'Fiilen çalışan',
      kind: 'integer',
      hint: 'Henüz sayılmadıysa boş bırakın.',
    },
    {
      key: 'sourceNote',
      label: 'Sayının kaynağı',
      kind: 'text',
      placeholder: 'Örn. SGK hizmet listesi',
    },
    NOTE,
  ],
});

/**
 * The support type can be chosen only once. A new record gets the select, where the types in
 * `taken` stay listed but disabled; an edited one has no such field and shows its type in the
 * context line.
 */
export function supportForm(
  certificate: Certificate,
  { row, taken = [] }: { row?: YasamDestegi; taken?: readonly string[] } = {},
): ContractForm {
  // Taken apart and not spread as in the other forms, because both parts are extended below.
  const { fixed, context } = under(certificate);
  // Undefined for a new record and also for a code that the definitions don't have; the context is
  // then just the certificate.
  const type = row && SUPPORT_TYPE_BY_CODE.get(row.supportType);
  // Shortens the money fields. `more` is spread last, so what it holds wins over the values above
  // it.
  const amount = (key: string, label: string, more?: Partial<ContractField>): ContractField => ({
    key,
    label,
    kind: 'money',
    ...more,
  });
  return {
    contract: yasamSupportSave,
    row,
    title: row ? 'Destek iş akışını düzenle' : 'Destek iş akışı ekle',
    description: 'Belgedeki bir desteği tahminden tahsile kadar izler.',
    context: type ? `${context} · ${type.name}` : context,
    submitLabel: row ? 'Güncelle' : 'Desteği kaydet',
    saved: row ? 'Destek kaydı güncellendi.' : 'Destek iş akışı eklendi.',
    width: 680,
    // The contract still gets the type when a record is edited, although no field asks for it. For
    // a new record the spread adds nothing and the type comes from the select.
    fixed: () => ({ ...fixed(), ...(row && { supportType: row.supportType }) }),
    fields: [
      ...(row
        ? []
        : [
            {
              key: 'supportType',
              label: 'Destek türü',
              kind: 'select',
              required: true,
              wide: true,
              absent: 'Destek türünü seçin.',
              hint: 'Sonradan değiştirilemez.',
              options: SUPPORT_TYPE_DEFINITIONS.map(({ code, name }) => ({
                value: code,
                label: taken.includes(code) ? `${name} (kayıtlı)` : name,
                disabled: taken.includes(code),
              })),
            } as const,
          ]),
      { key: 'periodStart', label: 'Dönem başlangıcı', kind: 'date' },
      { key: 'periodEnd', label: 'Dönem bitişi', kind: 'date' },
      amount('eligibleBaseMinor', 'Desteğe esas tutar'),
      amount('limitMinor', 'Üst sınır'),
      { key: 'limitNote', label: 'Üst sınırın dayanağı', kind: 'text', wide: true },
      amount('estimatedMinor', SUPPORT_AMOUNT_LABELS.tahmin, { section: 'Tahminden tahsile' }),
      amount('approvedMinor', SUPPORT_AMOUNT_LABELS.onaylanan, {
        hint: 'Resmî onay numarası ve tarihiyle birlikte.',
      }),
      { key: 'approvalRef', label: 'Resmî onay numarası', kind: 'text' },
      { key: 'approvalDate', label: 'Onay tarihi', kind: 'date' },
      amount('earnedMinor', SUPPORT_AMOUNT_LABELS.hak_edilen),
      amount('usedMinor', SUPPORT_AMOUNT_LABELS.kullanilan),
      amount('collectedMinor', SUPPORT_AMOUNT_LABELS.tahsil_edilen),
      { key: 'basisNote', label: 'Yasal dayanak notu', kind: 'textarea', wide: true, section: 'Notlar' },
      {
        key: 'combineNote',
        label: 'Birleştirme koşulu',
        kind: 'textarea',
        wide: true,
        hint: 'Aynı harcama başka bir desteğe de esassa, hangi koşulla olduğunu yazın.',
      },
      NOTE,
    ],
  };
}

/**
 * The labels by kind, in the form that `choice` takes for its options.
 */
const LINK_LABELS = Object.fromEntries(
  Object.entries(SUPPORT_LINK_KINDS).map(([kind, { label }]) => [kind, label]),
);
/**
 * Gives the same label as the form offers, for places that show a stored link.
 */
export const linkLabelOf = (kind: SupportLinkKind) => SUPPORT_LINK_KINDS[kind].label;

/**
 * A record that can be picked for a link. The id is sent as the reference, and the title is both
 * the text of the option and the name when none is typed.
 */
interface LinkSource {
  id: string;
  title: string;
  /** Of the screen that keeps it. */
  path: string;
}

/** Records to which a support may be linked, by the kind of the link. */
export type LinkSources = Partial<Record<SupportLinkKind, readonly LinkSource[]>>;

/**
 * Each kind that has records gets its own list under the key `kayit_` plus the kind, and only the
 * list of the chosen kind is visible. `shape` then turns the lists into one reference, so the key
 * there and the key of the fields must stay the same.
 */
export function linkForm(
  { id: supportId, companyId }: Pick<YasamDestegi, 'id' | 'companyId'>,
  supportName: string,
  sources: LinkSources,
): ContractForm {
  // A kind without records is left out here, or it would show a list with nothing to pick. It can
  // still be chosen as a kind and described by name.
  const known = Object.entries(sources).filter(([, records]) => records.length > 0);
  // One map for all kinds, so ids have to differ between them too; of two records with the same id
  // the later title would win.
  const titles = new Map(known.flatMap(([, records]) => records.map(({ id, title }) => [id, title])));
  return {
    contract: yasamLinkAdd,
    title: 'Bağlantı ekle',
    description: 'Desteğin tutarının programda ya da defterde nerede durduğunu gösterir.',
    context: supportName,
    submitLabel: 'Bağlantıyı kaydet',
    saved: 'Bağlantı eklendi.',
    // A link belongs to a support, so that id is sent here and not the certificate's.
    fixed: () => ({ companyId, supportId }),
    // Picking payroll record E reads `kayit_bordro`, which gives E as the reference and its title
    // as the name. A kind without a list gives null, and with no typed name the label is empty,
    // which the contract answers with its message. A typed name wins over the title.
    shape: ({ refLabel, ...link }) => {
      const refId = link[`kayit_${link.kind}`] ?? null;
      return { ...link, refId, refLabel: refLabel ?? titles.get(String(refId)) ?? '' };
    },
    fields: [
      choice('kind', 'Nerede', LINK_LABELS),
      ...known.map(
        ([kind, records]): ContractField => ({
          key: `kayit_${kind}`,
          label: 'Kayıt',
          kind: 'select',
          emptyLabel: 'Yalnız adıyla',
          options: records.map(({ id, title }) => ({ value: id, label: title })),
          visibleWhen: hasKind([kind]),
        }),
      ),
      {
        key: 'refLabel',
        label: 'Kaynağın adı',
        kind: 'text',
        placeholder: 'Örn. 2026/06 yevmiye 418',
        ...(known.length > 0 && { hint: 'Kayıt seçtiyseniz boş bırakabilirsiniz.' }),
      },
      { key: 'amountMinor', label: 'Tutar', kind: 'money' },
      NOTE,
    ],
  };
}
