// The forms of exported services, trade supports, international R&D and special profiles.
import { NAMED_CURRENCIES } from '#kit/form/currency-options.ts';
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import { type HizmetView, ihracHizmetKaydet } from '#shared/contracts/tesvik/ihracat/services.ts';
import {
  type DesteklerView,
  ihracDestekKaydet,
  ihracKullanimKaydet,
  ihracProfilKaydet,
  ihracUluslararasiKaydet,
  type ProfillerView,
} from '#shared/contracts/tesvik/ihracat/supports.ts';
import {
  IHRAC_ANSWER_LABELS,
  IHRAC_BASIS_KIND_LABELS,
  IHRAC_BENEFIT_PLACE_LABELS,
  IHRAC_CARRY_LABELS,
  IHRAC_CERTIFICATE_LABELS,
  IHRAC_INTL_STATUS_LABELS,
  IHRAC_KDV_STATE_LABELS,
  IHRAC_NATIONAL_STATUS_LABELS,
  IHRAC_PROFILE_KIND_LABELS,
  IHRAC_PROGRAM_LABELS,
  IHRAC_REGIME_LABELS,
  IHRAC_ROLE_LABELS,
  IHRAC_SCHEME_LABELS,
  IHRAC_SERVICE_KIND_LABELS,
} from '#shared/tesvik/ihracat/values.ts';
import { choice, linkField, NOTE_FIELD } from '../girisim/girisim-ortak.tsx';
import { recordForm } from '../girisim/startup-forms.ts';

/**
 * The five row types come from three views by index, so the forms follow the contracts without
 * restating their shapes. A list row wraps its record, and the forms below edit only the record
 * inside it. A usage is the exception: it is taken straight from the usages of a trade row.
 */
export type ServiceRow = HizmetView['rows'][number];
export type TradeRow = DesteklerView['trade'][number];
export type UsageRecord = TradeRow['usages'][number];
export type IntlRow = DesteklerView['intl'][number];
export type ProfileRow = ProfillerView['profiles'][number];

/**
 * Makes the required name field. The key is "label" in each form that uses it, so it can appear
 * only once per form; the caption and the message for a missing name vary.
 */
const name = (label: string, absent: string): ContractField => ({
  key: 'label',
  label,
  kind: 'text',
  required: true,
  absent,
});

/**
 * Makes the currency choice with a preselected value set by the form: TRY for exported services
 * and EUR for international projects.
 */
const currency = (initial: string): ContractField => ({
  key: 'currency',
  label: 'Para birimi',
  kind: 'select',
  options: NAMED_CURRENCIES,
  initial,
});

/**
 * The company must be known here, whereas the other forms in this module also accept undefined.
 */
export function serviceForm(
  { choices, year }: HizmetView,
  companyId: string,
  row?: ServiceRow['row'],
): ContractForm {
  // The tax year starts from the view's year and is turned into text for the form's initial value,
  // so 2025 becomes "2025"; it matters because the deduction rate is read for that year. The
  // invoice amount is in the chosen currency, with its lira equivalent in a separate field.
  // Earnings are signed, since a loss is entered as a negative number. Bank, conversion and
  // project options are used exactly as the view supplies them.
  const fields: ContractField[] = [
    name('Satır adı', 'Satır adı en az 2 karakter olmalıdır.'),
    {
      key: 'taxYear',
      label: 'Vergilendirme yılı',
      kind: 'integer',
      required: true,
      initial: String(year),
      hint: 'İndirim oranı bu yılın değerinden okunur.',
    },
    { key: 'invoiceOn', label: 'Fatura tarihi', kind: 'date' },
    { key: 'invoiceNo', label: 'Fatura numarası', kind: 'text' },
    { key: 'customerName', label: 'Müşteri', kind: 'text' },
    { key: 'customerCountry', label: 'Müşterinin ülkesi', kind: 'text' },
    { key: 'amountMinor', label: 'Fatura tutarı', kind: 'money' },
    currency('TRY'),
    { key: 'amountTlMinor', label: 'TL karşılığı', kind: 'money' },
    choice('serviceKind', 'Hizmet türü', IHRAC_SERVICE_KIND_LABELS, { section: 'Kanundaki koşullar' }),
    choice('scopeDecision', 'Kanunda sayılan hizmet mi?', IHRAC_ANSWER_LABELS),
    { key: 'scopeBasis', label: 'Bu kararın dayanağı', kind: 'text', wide: true },
    choice('foreignCustomer', 'Müşteri yurt dışında mı yerleşik?', IHRAC_ANSWER_LABELS),
    choice('benefitPlace', 'Hizmetten nerede yararlanılıyor?', IHRAC_BENEFIT_PLACE_LABELS),
    choice('invoiceToForeign', 'Fatura yurt dışındaki müşteri adına mı?', IHRAC_ANSWER_LABELS),
    choice('kdvState', 'KDV durumu', IHRAC_KDV_STATE_LABELS, { hint: 'Koşulları bu indirimden ayrıdır.' }),
    {
      key: 'earningMinor',
      label: 'Hizmetin kazancı (TL)',
      kind: 'money',
      signed: true,
      section: 'Kazanç ve transfer',
      hint: 'Hasılat değil; zarar eksi yazılır.',
    },
    { key: 'earningBasis', label: 'Kazancın tespiti', kind: 'text' },
    { key: 'transferredMinor', label: "Türkiye'ye getirilen tutar (TL)", kind: 'money' },
    { key: 'transferredOn', label: 'Transfer tarihi', kind: 'date' },
    {
      key: 'transferDeadline',
      label: 'Beyannamenin verilmesi gereken tarih',
      kind: 'date',
      hint: 'Kazancın tamamı bu tarihe kadar getirilmelidir. Boşsa yıllık beyannamenin son günü sayılır.',
    },
    linkField('bankId', 'Transferin bankası', choices.banks),
    linkField('ddTransactionId', 'Döviz dönüşüm işlemi', choices.sales),
    linkField('projectId', 'Destek projesi', choices.projects, {
      hint: 'Hizmet bir Ar-Ge projesinden doğduysa seçin: projenin harcamaları Ar-Ge indirimindeyse kazancı ayrıca indirilmez.',
    }),
    NOTE_FIELD,
  ];
  // When an existing line is edited, its own company replaces the one passed in.
  return recordForm(ihracHizmetKaydet, 'Hizmet ihracatı satırı', fields, companyId, row);
}

/**
 * The view is needed for its trade supports, from which the link to a previous file is offered.
 */
export function supportForm(
  { trade }: DesteklerView,
  companyId: string | undefined,
  row?: TradeRow['support'],
): ContractForm {
  // Follows the same rule as the submitted company, so the files offered as predecessors belong to
  // the company the record is saved under.
  const owner = row?.companyId ?? companyId;
  // Offers the company's other files and leaves out the one being edited, so a file cannot be
  // chosen as its own predecessor. With files 1, 2 and 3 of one company, editing 2 offers 1 and 3.
  // For a new file there is no id to exclude, so all three are offered.
  const earlier = trade
    .filter(({ support }) => support.companyId === owner && support.id !== row?.id)
    .map(({ support }) => ({ id: support.id, name: support.label }));
  // The link to the previous file, the decision on its usage and the basis of that decision belong
  // together and stand under one section heading. The upper limit likewise has a field for its
  // basis next to it.
  const fields: ContractField[] = [
    name('Dosya adı', 'Dosya adı en az 2 karakter olmalıdır.'),
    choice('scheme', 'Destek', IHRAC_SCHEME_LABELS),
    choice('regime', 'Mevzuat', IHRAC_REGIME_LABELS),
    { key: 'decisionRef', label: 'Onay yazısı', kind: 'text' },
    { key: 'startOn', label: 'Başlangıç', kind: 'date' },
    { key: 'endOn', label: 'Bitiş', kind: 'date' },
    { key: 'limitMinor', label: 'Destek üst sınırı', kind: 'money' },
    { key: 'limitBasis', label: 'Üst sınırın dayanağı', kind: 'text' },
    linkField('previousSupportId', 'Önceki dosya', earlier, { section: 'Önceki dosyanın kullanımı' }),
    choice('carryDecision', 'Önceki kullanım', IHRAC_CARRY_LABELS),
    { key: 'carryBasis', label: 'Bu kararın dayanağı', kind: 'text', wide: true },
    NOTE_FIELD,
  ];
  return recordForm(ihracDestekKaydet, 'Destek dosyası', fields, companyId, row);
}

/**
 * The last argument names the support file to preselect, for a caller that already knows which
 * file the usage is for.
 */
export function usageForm(
  { trade }: DesteklerView,
  companyId: string | undefined,
  row?: UsageRecord,
  chosen?: string,
): ContractForm {
  // When a usage is edited, its own company decides which support files are offered, not the
  // company in scope.
  const owner = row?.companyId ?? companyId;
  // A usage can be booked only against an active file of the same company, so files in other
  // states are left out of the options.
  const open = trade
    .filter(({ support }) => support.companyId === owner && support.status === 'aktif')
    .map(({ support }) => ({ id: support.id, name: support.label }));
  // The caller's file is preselected if given, otherwise the first active one. With active files 4
  // and 7 and nothing passed, 4 is selected; passing 7 selects 7. With no active file there is no
  // initial value, and the message for the required link tells the user to add a file first. Date
  // and amount are required as well, because a usage means little without them.
  const fields: ContractField[] = [
    linkField('supportId', 'Destek dosyası', open, {
      required: true,
      wide: true,
      initial: chosen ?? open[0]?.id,
      absent: 'Önce bir destek dosyası ekleyin ve seçin.',
    }),
    {
      key: 'usedOn',
      label: 'Kullanım tarihi',
      kind: 'date',
      required: true,
      absent: 'Kullanım tarihini seçin.',
    },
    { key: 'amountMinor', label: 'Tutar', kind: 'money', required: true, absent: 'Tutarı yazın.' },
    { key: 'description', label: 'Açıklama', kind: 'text', wide: true },
    { key: 'documentRef', label: 'Belge numarası', kind: 'text' },
    NOTE_FIELD,
  ];
  return recordForm(ihracKullanimKaydet, 'Destek kullanımı', fields, companyId, row);
}

/**
 * Takes the projects from the same view as the trade forms, but not the support files.
 */
export function intlForm(
  { projects }: DesteklerView,
  companyId: string | undefined,
  row?: IntlRow['project'],
): ContractForm {
  // An edited record keeps its own company, which also narrows the project options below.
  const owner = row?.companyId ?? companyId;
  // International and national status, deadline and decision are kept in separate fields, since
  // being selected internationally does not mean that national funding was granted. Eligible cost
  // and co-financing are in the chosen currency; the rate and its date serve the conversion to
  // lira. Two long text fields, for consortium and reporting, take the place of the general note
  // used by the other forms.
  const fields: ContractField[] = [
    name('Proje adı', 'Proje adı en az 2 karakter olmalıdır.'),
    choice('program', 'Program', IHRAC_PROGRAM_LABELS),
    choice('role', 'Rol', IHRAC_ROLE_LABELS),
    { key: 'callRef', label: 'Çağrı', kind: 'text' },
    choice('internationalStatus', 'Uluslararası durum', IHRAC_INTL_STATUS_LABELS),
    { key: 'internationalDeadline', label: 'Uluslararası son başvuru', kind: 'date' },
    choice('nationalStatus', 'Ulusal fon durumu', IHRAC_NATIONAL_STATUS_LABELS, {
      hint: 'Uluslararası seçim, ulusal fonun kabul edildiği anlamına gelmez.',
    }),
    { key: 'nationalDeadline', label: 'Ulusal son başvuru', kind: 'date' },
    { key: 'nationalDecisionRef', label: 'Ulusal karar referansı', kind: 'text' },
    linkField(
      'projectId',
      'Destek projesi',
      projects.filter((project) => project.companyId === owner),
    ),
    currency('EUR'),
    { key: 'eligibleCostMinor', label: 'Uygun maliyet', kind: 'money' },
    { key: 'coFinancingMinor', label: 'Eş finansman', kind: 'money' },
    { key: 'rate', label: 'Kur', kind: 'exchangeRate', hint: 'TL karşılığı için; örn. 48,25.' },
    { key: 'rateOn', label: 'Kur tarihi', kind: 'date' },
    { key: 'consortiumNote', label: 'Konsorsiyum', kind: 'textarea', wide: true },
    { key: 'reportingNote', label: 'Raporlama', kind: 'textarea', wide: true },
  ];
  return recordForm(ihracUluslararasiKaydet, 'Uluslararası katılım', fields, companyId, row);
}

/**
 * The three fields in the inner array concern one kind of profile only, so the map adds the same
 * condition to each of them instead of repeating it. They appear when the "kind" choice equals
 * "nitelikli_hizmet" and are hidden for other kinds. The const assertions keep the field kinds as
 * literals; without them they would widen to plain strings and no longer fit the field type.
 */
const PROFILE_FIELDS: readonly ContractField[] = [
  choice('kind', 'Profil türü', IHRAC_PROFILE_KIND_LABELS),
  name('Profil adı', 'Profil adı en az 2 karakter olmalıdır.'),
  choice('eligibility', 'Uygun bulundu mu?', IHRAC_ANSWER_LABELS),
  choice('certificate', 'Belge', IHRAC_CERTIFICATE_LABELS),
  { key: 'documentRef', label: 'Belge numarası', kind: 'text' },
  choice('basisKind', 'Dayanak türü', IHRAC_BASIS_KIND_LABELS),
  { key: 'basisRef', label: 'Dayanak', kind: 'text', wide: true },
  ...[
    {
      key: 'countryCount',
      label: 'Hizmet verilen ülke sayısı',
      kind: 'integer',
      unreadable: 'Ülke sayısını rakamla yazın.',
    } as const,
    {
      key: 'foreignRelatedRevenuePercent',
      label: 'Yurt dışı ilişkili şirketlerden hasılat (%)',
      kind: 'share',
    } as const,
    choice('capitalCompany', 'Sermaye şirketi mi?', IHRAC_ANSWER_LABELS),
  ].map((field): ContractField => ({ ...field, visibleWhen: ({ kind }) => kind === 'nitelikli_hizmet' })),
  { key: 'relatedNote', label: 'İlişkili şirketler', kind: 'textarea', wide: true },
  NOTE_FIELD,
];

/**
 * The field list is fixed, so no view is needed; the conditional fields react to the values in the
 * open form.
 */
export const profileForm = (companyId: string | undefined, row?: ProfileRow['profile']): ContractForm =>
  recordForm(ihracProfilKaydet, 'Özel profil', PROFILE_FIELDS, companyId, row);
