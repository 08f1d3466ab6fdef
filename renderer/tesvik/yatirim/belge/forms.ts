// The forms of incentive certificates, their spendings and inward-processing permits.
import { NAMED_CURRENCIES } from '#kit/form/currency-options.ts';
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import {
  type Diib,
  type TesvikBelgesi,
  type TesvikHarcamasi,
  tesvikCertificateAdd,
  tesvikCertificateUpdate,
  tesvikDiibAdd,
  tesvikDiibUpdate,
  tesvikSpendingAdd,
  tesvikSpendingUpdate,
} from '#shared/contracts/tesvik/yatirim/certificates.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import {
  CERTIFICATE_REGIME_LABELS,
  SPENDING_KIND_LABELS,
  SPENDING_TAG_LABELS,
  SPENDING_TAGS,
} from '#shared/tesvik/yatirim/records.ts';
import { choice } from '../../arge/center-forms.ts';

/**
 * The options hold the region as text, "3" for region 3; the certificate form's shape turns it
 * back into a number.
 */
const REGIONS = [1, 2, 3, 4, 5, 6].map((region) => ({ value: String(region), label: `${region}. bölge` }));

/**
 * Shared by the certificate and the permit form, so a change to its key or message reaches both.
 */
const NUMBER: ContractField = {
  key: 'certificateNo',
  label: 'Belge numarası',
  kind: 'text',
  required: true,
  absent: 'Belge numarasını yazın.',
};
/**
 * Shared by all three forms here.
 */
const NOTE: ContractField = { key: 'note', label: 'Not', kind: 'textarea', wide: true };

/** An amount of zero opens empty: nobody typed it. */
const emptyZeros = <Row extends object>(row: Row, keys: readonly (keyof Row)[]) => ({
  ...row,
  ...Object.fromEntries(keys.map((key) => [key, row[key] || null])),
});

/**
 * Whether a row is given decides between adding and updating: it picks the contract, the texts and
 * the values that the form opens with. A used contribution of zero opens as a blank field, but
 * leftContributionMinor isn't in that list, so a stored zero there is passed on as it is.
 */
export const certificateForm = (companyId: string | undefined, row?: TesvikBelgesi): ContractForm => ({
  contract: row ? tesvikCertificateUpdate : tesvikCertificateAdd,
  row: row && emptyZeros(row, ['usedContributionMinor']),
  title: row ? 'Teşvik belgesini düzenle' : 'Teşvik belgesi ekle',
  description: 'Oranları, tutarı ve tarihleri belgedeki gibi yazın.',
  submitLabel: row ? 'Güncelle' : 'Belgeyi kaydet',
  saved: row
    ? 'Teşvik belgesi güncellendi.'
    : 'Teşvik belgesi eklendi. Harcama kalemlerini belge ayrıntısından girin.',
  width: 680,
  // The record's own company goes before the scope's, which is undefined when no single company is
  // chosen. Without this order, editing from a list of several companies would send no company or,
  // after a change of scope, the wrong one.
  fixed: () => ({ companyId: row?.companyId ?? companyId }),
  // Undoes the text form of the select: "3" becomes 3, and an empty choice becomes null instead of
  // the 0 that Number('') would give.
  shape: ({ region, ...values }) => ({ ...values, region: region ? Number(region) : null }),
  fields: [
    NUMBER,
    choice('regime', 'Belgenin dayandığı Karar', CERTIFICATE_REGIME_LABELS, '9903'),
    { key: 'subject', label: 'Yatırım konusu', kind: 'text', wide: true },
    {
      key: 'investmentMinor',
      label: 'Toplam yatırım tutarı',
      kind: 'money',
      required: true,
      absent: 'Toplam yatırım tutarını yazın.',
    },
    { key: 'region', label: 'Bölge', kind: 'select', emptyLabel: 'Seçilmedi', options: REGIONS },
    {
      key: 'contributionRate',
      label: 'Yatırıma katkı oranı',
      kind: 'percent',
      required: true,
      absent: 'Katkı oranını belgedeki gibi yazın.',
    },
    {
      key: 'discountRate',
      label: 'Vergi indirim oranı',
      kind: 'percent',
      required: true,
      absent: 'Vergi indirim oranını belgedeki gibi yazın.',
    },
    {
      key: 'applicationDate',
      label: 'Müracaat tarihi',
      kind: 'date',
      section: 'Tarihler',
      hint: 'Daha önceki harcama hiçbir desteğe esas alınmaz.',
    },
    {
      key: 'issueDate',
      label: 'Düzenleme tarihi',
      kind: 'date',
      hint: 'Hangi kullanım kurallarına bağlı olduğu buna göre bulunur.',
    },
    { key: 'startDate', label: 'Süre başlangıcı', kind: 'date' },
    { key: 'endDate', label: 'Süre bitişi', kind: 'date', hint: 'Bitmeden uyarılırsınız.' },
    { key: 'revisionDate', label: 'Son revizyon', kind: 'date' },
    { key: 'completionVisaDate', label: 'Tamamlama vizesi', kind: 'date' },
    {
      key: 'usedContributionMinor',
      label: 'Önceden kullanılan katkı',
      kind: 'money',
      section: 'Diğer bilgiler',
      hint: 'Geçen yıllarda, belgeyi devraldıysanız önceki sahibince kullanılan; başka vergilerden terkin ettirilen tutarın iki katı da (KVK md. 32/A-8). Bu yılın dönemleri Katkı Kullanım Defteri’ne yazılır.',
    },
    {
      key: 'leftContributionMinor',
      label: 'O kullanımdan kalan katkı',
      kind: 'money',
      hint: 'Yatırım tamamlandıktan sonra da kullanıldıysa son beyannamedeki devreden katkı.',
    },
    {
      key: 'leftContributionYear',
      label: 'Hangi yıldan kaldı',
      kind: 'integer',
      hint: 'Belgeyi devraldıysanız devir yılı.',
    },
    { key: 'decisionRef', label: 'Karar bilgisi', kind: 'text' },
    NOTE,
  ],
});

/**
 * A support has no field of its own in the contract, so each gets a checkbox key, for example
 * tag_vergi. Filling the form, drawing its fields and reading the ticks back all have to use this
 * same key.
 */
const tagKey = (tag: string) => `tag_${tag}`;

/**
 * As much of a certificate as the spending form needs, so a caller may pass a full certificate or
 * just these three values.
 */
type Named = Pick<TesvikBelgesi, 'id' | 'companyId' | 'certificateNo'>;

/** The supports that were ticked, also those that don't count a spending from before the application. */
const ticked = (row: TesvikHarcamasi) => ({
  ...row,
  ...Object.fromEntries(SPENDING_TAGS.map((tag) => [tagKey(tag), row.storedTags.includes(tag)])),
});

/**
 * The ticks travel in a circle: ticked spreads a stored row's supports into one boolean per
 * checkbox, and fixed gathers them into the tags list again. A new spending has no row, so the
 * initial values of the fields count instead: today's date, the kind makine and a tick at vergi
 * alone. The date is worked out at each call, not once when the module loads, so a session left
 * open past midnight still starts with the right day.
 */
export const spendingForm = (
  { id, companyId, certificateNo }: Named,
  row?: TesvikHarcamasi,
  known?: object,
): ContractForm => ({
  known,
  contract: row ? tesvikSpendingUpdate : tesvikSpendingAdd,
  row: row && ticked(row),
  title: row ? 'Harcamayı düzelt' : 'Harcama ekle',
  description:
    'Harcamanın hangi desteklere esas olduğunu işaretleyin. Katkı yalnız vergi indirimine esas harcamadan doğar.',
  context: `Belge: ${certificateNo}`,
  submitLabel: row ? 'Güncelle' : 'Harcamayı kaydet',
  saved: row ? 'Harcama düzeltildi.' : 'Harcama eklendi.',
  // Rebuilds the tags in the order of SPENDING_TAGS, whatever the order of ticking. With tag_vergi
  // as the sole true value the result is ['vergi'], and with no ticks it is an empty list. The
  // certificate's id is sent only when adding; an update leaves it out.
  fixed: (values) => ({
    companyId,
    ...(!row && { certificateId: id }),
    tags: SPENDING_TAGS.filter((tag) => values[tagKey(tag)] === true),
  }),
  fields: [
    {
      key: 'spentOn',
      label: 'Harcama tarihi',
      kind: 'date',
      required: true,
      initial: localDateIso(new Date()),
    },
    {
      key: 'amountMinor',
      label: 'Tutar',
      kind: 'money',
      required: true,
      absent: 'Harcama tutarını yazın.',
      hint: 'İndirilecek KDV hariç.',
    },
    choice('kind', 'Tür', SPENDING_KIND_LABELS, 'makine'),
    { key: 'description', label: 'Açıklama', kind: 'text' },
    ...SPENDING_TAGS.map(
      (tag): ContractField => ({
        key: tagKey(tag),
        label: SPENDING_TAG_LABELS[tag],
        kind: 'check',
        initial: tag === 'vergi',
      }),
    ),
    NOTE,
  ],
});

/**
 * Zeros in these open as blank fields when a permit is edited. The literal types let emptyZeros
 * check each name against the permit's own keys, so a renamed field fails to compile.
 */
const DIIB_AMOUNTS = [
  'importCommitmentMinor',
  'exportCommitmentMinor',
  'importActualMinor',
  'exportActualMinor',
] as const;

/**
 * Works like the certificate form, with the row choosing between add and update. All four amounts
 * are optional money fields, whereas the currency is required and starts at USD for a new permit.
 * There is no shape step, because no select here stands for a number.
 */
export const diibForm = (companyId: string | undefined, row?: Diib): ContractForm => ({
  contract: row ? tesvikDiibUpdate : tesvikDiibAdd,
  row: row && emptyZeros(row, DIIB_AMOUNTS),
  title: row ? "DİİB'i düzenle" : 'DİİB ekle',
  description: 'Dahilde işleme izin belgesinin taahhütlerini ve bugüne kadarki gerçekleşmelerini yazın.',
  submitLabel: row ? 'Güncelle' : 'DİİB kaydet',
  saved: row ? 'DİİB güncellendi.' : 'DİİB eklendi.',
  // The permit's company wins here too, as the table can list permits while the scope names no
  // company. For a new permit the scope is the sole source, which is why the panel gives its add
  // button the scope's companyReason.
  fixed: () => ({ companyId: row?.companyId ?? companyId }),
  fields: [
    NUMBER,
    {
      key: 'currency',
      label: 'Para birimi',
      kind: 'select',
      required: true,
      options: NAMED_CURRENCIES,
      initial: 'USD',
    },
    { key: 'startDate', label: 'Süre başlangıcı', kind: 'date' },
    { key: 'endDate', label: 'Süre bitişi', kind: 'date', hint: 'Bitmeden uyarılırsınız.' },
    { key: 'importCommitmentMinor', label: 'İthalat taahhüdü', kind: 'money', section: 'Taahhütler' },
    { key: 'exportCommitmentMinor', label: 'İhracat taahhüdü', kind: 'money' },
    { key: 'importActualMinor', label: 'Gerçekleşen ithalat', kind: 'money', section: 'Gerçekleşmeler' },
    { key: 'exportActualMinor', label: 'Gerçekleşen ihracat', kind: 'money' },
    NOTE,
  ],
});
