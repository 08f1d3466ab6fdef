// The forms of deals, badges and employees' shares.
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import {
  girisFinansmanKaydet,
  girisPayKaydet,
  girisRozetKaydet,
} from '#shared/contracts/tesvik/girisim/financing.ts';
import type { GirisimlerView } from '#shared/contracts/tesvik/girisim/operations.ts';
import {
  GIRIS_BADGE_PHASE_LABELS,
  GIRIS_DEAL_KIND_LABELS,
  GIRIS_DEAL_PHASE_LABELS,
  GIRIS_DEDUCTION_ROUTE_LABELS,
  GIRIS_INSTRUMENT_LABELS,
  GIRIS_INVESTOR_TAXPAYER_LABELS,
  GIRIS_SHARE_PHASE_LABELS,
} from '#shared/tesvik/girisim/deal-values.ts';
import { choice, linkField, NOTE_FIELD } from './girisim-ortak.tsx';

export type DealRow = GirisimlerView['deals'][number];
export type BadgeRow = GirisimlerView['badges'][number];
export type ShareRow = GirisimlerView['shares'][number];
/**
 * The least an existing record must have to be edited. Deals, badges, shares and the records of
 * the other forms that use the helper below are accepted by shape, without sharing a base type.
 */
type Row = { companyId: string; id: string; version: number };

/** What the forms of a company's records share. */
export const recordForm = (
  contract: ContractForm['contract'],
  noun: string,
  fields: readonly ContractField[],
  companyId: string | undefined,
  row?: Row,
): ContractForm => ({
  contract,
  row,
  title: row ? `${noun} düzenleme` : `Yeni ${noun.toLocaleLowerCase('tr')}`,
  submitLabel: row ? 'Güncelle' : 'Kaydet',
  saved: row ? `${noun} güncellendi.` : `${noun} eklendi.`,
  width: 720,
  // An existing record keeps its own company even when the page's scope points to another one: a
  // row of company 1 opened under company 2 still submits company 1. The scope's company is used
  // only for new records, and it may be undefined.
  fixed: () => ({ companyId: row?.companyId ?? companyId }),
  fields,
});

/**
 * Unlike the badge and share forms, this one needs the loaded view, because the project link
 * offers projects from it.
 */
export function dealForm(
  view: GirisimlerView,
  companyId: string | undefined,
  row?: DealRow['deal'],
): ContractForm {
  // This repeats the rule by which the shared helper picks the submitted company. The two must
  // agree, or the form would offer projects of one company while saving the deal under another.
  const owner = row?.companyId ?? companyId;
  const projects = view.projects.filter((project) => project.companyId === owner);
  // Wraps a field so that it appears only for the one deduction route to which the investor's
  // details apply. The field is copied and not changed in place, and the added condition would
  // replace one the field already had.
  const investor = (field: ContractField): ContractField => ({
    ...field,
    // The condition reads the current form values by field key, so it depends on the key
    // "deductionRoute" and on this exact value of that choice. Renaming either would leave the
    // investor fields hidden.
    visibleWhen: ({ deductionRoute }) => deductionRoute === 'teknogirisim_sermaye',
  });
  // The route choice stands before the investor fields because they appear in response to it.
  // Profit and equity are marked as signed, since a loss or negative equity is a real answer; the
  // paid and committed amounts are not. The deal's paid amount and the capital provided by the
  // investor are separate keys, and the list on the screen prefers the latter when both are
  // filled.
  const fields: ContractField[] = [
    choice('dealKind', 'Tür', GIRIS_DEAL_KIND_LABELS),
    {
      key: 'label',
      label: 'Kayıt adı',
      kind: 'text',
      required: true,
      absent: 'Kayıt adı en az 2 karakter olmalıdır.',
    },
    choice('phase', 'Aşama', GIRIS_DEAL_PHASE_LABELS),
    { key: 'counterparty', label: 'Karşı taraf', kind: 'text' },
    choice('instrument', 'Araç', GIRIS_INSTRUMENT_LABELS, { initial: 'belirsiz' }),
    { key: 'sharePercent', label: 'Pay oranı (%)', kind: 'share', hint: 'Örn. 12,5.' },
    { key: 'agreementOn', label: 'Sözleşme tarihi', kind: 'date' },
    { key: 'callRef', label: 'Çağrı ya da karar numarası', kind: 'text' },
    { key: 'committedMinor', label: 'Taahhüt edilen tutar', kind: 'money' },
    { key: 'paidMinor', label: 'Ödenen tutar', kind: 'money' },
    linkField('projectId', 'Destek projesi', projects, { wide: true }),
    { key: 'convertibleTerms', label: 'Paya dönüştürme koşulları', kind: 'textarea', wide: true },
    { key: 'closingDocs', label: 'Kapanış belgeleri', kind: 'textarea', wide: true },
    choice('deductionRoute', 'İndirim yolu', GIRIS_DEDUCTION_ROUTE_LABELS, {
      section: 'Yatırımcı indirimi',
      wide: true,
      hint: 'Şirket bir girişime sermaye koyduysa seçin.',
    }),
    investor(choice('investorTaxpayer', 'Yatırımcı', GIRIS_INVESTOR_TAXPAYER_LABELS, { initial: 'kurum' })),
    investor({
      key: 'investorProfitMinor',
      label: 'Yatırımcının yıllık kazancı',
      kind: 'money',
      signed: true,
    }),
    investor({ key: 'investorEquityMinor', label: 'Yatırımcının öz sermayesi', kind: 'money', signed: true }),
    investor({ key: 'capitalPaidMinor', label: 'Sağlanan sermaye', kind: 'money' }),
    investor({
      key: 'capitalPaidOn',
      label: 'Sermayenin sağlandığı tarih',
      kind: 'date',
      hint: 'İndirimin yasal değerleri bu tarihe göre seçilir.',
    }),
    investor({ key: 'projectUsedMinor', label: 'Projede kullanılan tutar', kind: 'money' }),
    investor({ key: 'exitedOn', label: 'Çıkış tarihi', kind: 'date' }),
    NOTE_FIELD,
  ];
  // The scope's company is passed on as it is, because the helper applies the row's company
  // itself.
  return recordForm(girisFinansmanKaydet, 'Finansman kaydı', fields, companyId, row);
}

/**
 * The list is fixed, as no field depends on the company. The phase is chosen by the user apart
 * from the dates, and its hint warns that having applied does not mean the badge was granted. Two
 * dates bear on the end of validity: the issue date, from which it is calculated, and the end date
 * printed on the document, which the hint says takes precedence. The ownership change is entered
 * in percentage points, so 12 means twelve points.
 */
const ROZET_FIELDS: readonly ContractField[] = [
  { key: 'name', label: 'Girişim adı', kind: 'text', required: true, absent: 'Girişim adını yazın.' },
  choice('phase', 'Aşama', GIRIS_BADGE_PHASE_LABELS, {
    hint: 'Başvuru yapıldı rozet verildi anlamına gelmez.',
  }),
  { key: 'badgeRef', label: 'Rozet / belge numarası', kind: 'text' },
  { key: 'applicationOn', label: 'Başvuru tarihi', kind: 'date' },
  {
    key: 'issuedOn',
    label: 'Rozetin verildiği (belge) tarihi',
    kind: 'date',
    hint: 'Geçerlilik süresi bu tarihten başlar; bitiş tarihi parametredeki süreden hesaplanır.',
  },
  {
    key: 'validTo',
    label: 'Belgede yazan bitiş tarihi',
    kind: 'date',
    hint: 'Belgede yazıyorsa girin; hesaplanan tarihin önüne geçer.',
  },
  {
    key: 'renewalDueOn',
    label: 'Yenileme başvurusu son tarihi',
    kind: 'date',
    hint: 'Yenileme usul ve süresi portalde ilan edilir; ilan edilen tarihi yazın.',
  },
  { key: 'decisionOn', label: 'Olumsuz karar tarihi', kind: 'date' },
  { key: 'cancelledOn', label: 'İptal tarihi', kind: 'date' },
  { key: 'criteriaChangedOn', label: 'Başvuru kriterlerinde değişiklik tarihi', kind: 'date' },
  { key: 'ownershipChangedOn', label: 'Ortaklık yapısı değişiklik tarihi', kind: 'date' },
  {
    key: 'ownershipChangePercent',
    label: 'Ortaklık değişikliği (yüzde puan)',
    kind: 'share',
    hint: 'Örn. 12. Eşiğin üstündeki değişiklik bildirilir.',
  },
  { key: 'changeNotifiedOn', label: 'Değişikliğin bildirildiği tarih', kind: 'date' },
  NOTE_FIELD,
];

/**
 * The row is the inner badge record, not the whole list row, because the calculated state and
 * dates around it are not part of what is edited.
 */
export const badgeForm = (companyId: string | undefined, row?: BadgeRow['badge']): ContractForm =>
  recordForm(girisRozetKaydet, 'Rozet kaydı', ROZET_FIELDS, companyId, row);

/**
 * The person is recorded by a short staff code, and the hint asks users to keep identity numbers,
 * addresses and bank details out of it. Grant, acquisition and sale each have a date of their own;
 * the acquisition date matters most, since the hint ties the applicable version of the rule to it.
 * The acquisition value is the total for all the shares, not the value of one.
 */
const PAY_FIELDS: readonly ContractField[] = [
  {
    key: 'personRef',
    label: 'Personel kodu',
    kind: 'text',
    required: true,
    hint: 'Kimlik numarası, adres ya da banka bilgisi yazmayın; yalnız kısa personel kodu.',
  },
  choice('phase', 'Aşama', GIRIS_SHARE_PHASE_LABELS),
  { key: 'grantedOn', label: 'Verilme tarihi', kind: 'date' },
  {
    key: 'acquiredOn',
    label: 'İktisap tarihi',
    kind: 'date',
    hint: 'Kuralın hangi sürümünün uygulanacağı bu tarihe göre belirlenir.',
  },
  { key: 'soldOn', label: 'Satış tarihi', kind: 'date' },
  { key: 'shares', label: 'Pay adedi', kind: 'number' },
  { key: 'acquisitionValueMinor', label: 'İktisap tarihindeki toplam değer', kind: 'money' },
  { key: 'valuationBasis', label: 'Değerleme yöntemi ya da belgesi', kind: 'text', wide: true },
  { key: 'saleProceedsMinor', label: 'Satış bedeli', kind: 'money' },
  { key: 'annualWageMinor', label: 'Yıllık ücret', kind: 'money', hint: 'Brüt.' },
  NOTE_FIELD,
];

/**
 * With a row the title reads "Pay kaydı düzenleme", without one "Yeni pay kaydı"; the field list
 * is the same in both cases.
 */
export const shareForm = (companyId: string | undefined, row?: ShareRow['share']): ContractForm =>
  recordForm(girisPayKaydet, 'Pay kaydı', PAY_FIELDS, companyId, row);
