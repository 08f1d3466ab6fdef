// The forms of the contribution ledger.
import type { Option } from '#kit/form/option-select.tsx';
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import { type KatkiDefteri, tesvikUseAdd } from '#shared/contracts/tesvik/yatirim/katki.ts';
import {
  type BelgeEki,
  indirimliKvBelgeEkiKaydet,
  indirimliKvKazancKaydet,
} from '#shared/contracts/tesvik/yatirim/reduced-tax.ts';
import { INVESTMENT_KIND_LABELS } from '#shared/tesvik/veri/investment-kinds.ts';
import { periodLabel } from '#shared/tesvik/yatirim/katki/periods.ts';
import { INCOME_TRACKING_LABELS } from '#shared/tesvik/yatirim/katki/terms.ts';
import { CONTRIBUTION_SOURCE_LABELS, type ContributionSource } from '#shared/tesvik/yatirim/records.ts';
import { ZARARSIZ_TOPLAM } from '#shared/vergi/tesvik/limits.ts';
import { choice } from '../../arge/center-forms.ts';
import { UsePreview } from './use-preview.tsx';

/**
 * Taken from the ledger contract's output, so a change to the contract shows up here as a type
 * error and not as a stale copy.
 */
export type Pool = KatkiDefteri['pools'][number];

/**
 * Used both to show the investment-period box and to decide whether its tick counts, so the two
 * cannot fall out of step.
 */
const isOther = ({ source }: RecordFormValues) => source === 'diger';

/** The certificate that a form concerns. */
export type NamedPool = Pick<Pool, 'companyId' | 'certificateId' | 'certificateNo'>;

/**
 * Adds a ledger entry and never edits one, hence no row. The period options are passed in because
 * the caller gets them from a hook, which a plain function like this one cannot call. The money
 * fields are cumulative from the start of the year, and production and export earnings are parts
 * of the base, not additions to it.
 */
export const contributionForm = (pool: NamedPool, periods: readonly Option[]): ContractForm => ({
  contract: tesvikUseAdd,
  title: 'Katkı kullanımı ekle',
  description:
    'Matrahı yılbaşından dönem sonuna kadar yazın; deftere yılın önceki kayıtlarına göre fark yazılır.',
  context: `Belge: ${pool.certificateNo}`,
  submitLabel: 'Deftere yaz',
  // The message comes from the server's plan, not from a fixed text. Parsing gives the result its
  // type; a result that does not fit the output schema throws.
  saved: (result) => tesvikUseAdd.output.parse(result).plan.message,
  // The company and certificate have no field, so they are added here. The tick is worked out
  // again from the current values because a box ticked under 'diger' may still hold true after the
  // source goes back to 'yatirim' and the box is hidden. In that case false is sent, and a box
  // never touched also gives false.
  fixed: (values) => ({
    companyId: pool.companyId,
    certificateId: pool.certificateId,
    investmentPeriod: isOther(values) && values.investmentPeriod === true,
  }),
  // The pool is handed over along with the values because the form's own fields do not say which
  // certificate is meant.
  preview: (values) => <UsePreview pool={pool} values={values} />,
  fields: [
    {
      key: 'period',
      label: 'Dönem',
      kind: 'select',
      required: true,
      options: periods,
      absent: 'Dönemi seçin.',
    },
    choice('source', 'Kazancın kaynağı', CONTRIBUTION_SOURCE_LABELS, 'yatirim'),
    {
      key: 'taxableBaseMinor',
      label: 'Dönem matrahı (kümülatif)',
      kind: 'money',
      required: true,
      absent: 'Dönem matrahını yazın.',
      hint: 'Bu kaynaktan, yılbaşından dönem sonuna kadar.',
    },
    {
      key: 'productionBaseMinor',
      label: 'İçindeki üretim kazancı',
      kind: 'money',
      hint: 'Vergi oranı düşük olduğu için daha az katkı kullandırır; yoksa 0 yazın.',
    },
    { key: 'exportBaseMinor', label: 'İçindeki ihracat kazancı', kind: 'money' },
    {
      key: 'investmentPeriod',
      label: 'Yatırım sürüyor',
      kind: 'check',
      hint: 'Eski rejimde diğer faaliyet kazancı yalnız yatırım sürerken indirimli orana girer.',
      visibleWhen: isOther,
    },
    { key: 'note', label: 'Not', kind: 'textarea', wide: true },
  ],
});

interface Earning {
  companyId: string;
  period: string;
  source: ContributionSource;
  /**
   * Null means that nothing is recorded yet for this period and source. The id and version
   * identify the stored record and the state of it that is being edited.
   */
  row: { id: string; version: number; amountMinor: number; basis: string | null } | null;
}

/**
 * Serves both the first entry and a correction, depending on row. The amount is signed because a
 * loss is typed with a minus, so a reader of it must expect values below zero. The added hint
 * sentence appears for the 'yatirim' source alone.
 */
export const earningForm = ({ companyId, period, source, row }: Earning): ContractForm => ({
  contract: indirimliKvKazancKaydet,
  row,
  title: 'Dönem kazancını yaz',
  description: 'Belgelere yazılan matrahların toplamı bu kazancı aşamaz.',
  context: `${periodLabel(period)} · ${CONTRIBUTION_SOURCE_LABELS[source]}`,
  submitLabel: 'Kazancı kaydet',
  saved: 'Dönem kazancı kaydedildi.',
  // Period and source are shown in the context line but are not fields, so the user cannot move an
  // earning to another period or source from this drawer. They must therefore be the ones that row
  // was read for.
  fixed: () => ({ companyId, period, source }),
  fields: [
    {
      key: 'amountMinor',
      label: 'Kazanç (kümülatif)',
      kind: 'money',
      signed: true,
      required: true,
      absent: 'Dönem kazancını yazın.',
      hint: `Yılbaşından dönem sonuna kadar, en çok şirketin matrahına giren kısmı; zararı eksi yazın.${source === 'yatirim' ? ` ${ZARARSIZ_TOPLAM}` : ''}`,
    },
    { key: 'basis', label: 'Dayanağı', kind: 'text', placeholder: 'Örn. geçici vergi beyannamesi' },
  ],
});

/**
 * None of these is required: a date left empty is a valid answer and means that the certificate's
 * own data decides.
 */
const OPERATION_DATES: readonly ContractField[] = [
  { key: 'investmentStartDate', label: 'Yatırıma başlama', kind: 'date' },
  { key: 'partialOperationDate', label: 'Kısmi işletmeye geçiş', kind: 'date' },
  { key: 'fullOperationDate', label: 'Tam işletmeye geçiş', kind: 'date' },
  { key: 'transferDate', label: 'Belgeyi devrettiğiniz gün', kind: 'date' },
];

/**
 * Terms belong to a certificate, so the record takes the certificate's id. It is spread last and
 * wins over any id inside terms. With null terms the row stays null and the form opens on its
 * defaults. The two override selects have an empty choice meaning that the dates decide, so
 * clearing them returns to the derived rule.
 */
export const termsForm = (
  { companyId, certificateId, certificateNo }: NamedPool,
  terms: BelgeEki | null,
): ContractForm => ({
  contract: indirimliKvBelgeEkiKaydet,
  row: terms && { ...terms, id: certificateId },
  title: 'İndirimli vergi bilgileri',
  description: 'Belgede yazmayan tarihler ve rejim. Boş bıraktıklarınız belgeden türetilir.',
  context: `Belge: ${certificateNo}`,
  submitLabel: 'Bilgileri kaydet',
  saved: 'Belge ek bilgileri kaydedildi.',
  width: 640,
  // Neither id is a field of the form; this ties the saved terms to the certificate named in the
  // context line.
  fixed: () => ({ companyId, certificateId }),
  fields: [
    ...OPERATION_DATES,
    {
      key: 'firstPeriodYear',
      label: 'İndirimin kullanılabileceği ilk yıl',
      kind: 'integer',
      hint: 'Kullanılmasa da süre bu yıldan sayılır. Boşsa kayıtlardan bulunur.',
    },
    {
      key: 'otherIncomeShare',
      label: 'Diğer kazançlara düşen katkı payı',
      kind: 'percent',
      hint: 'Eski Karar belgesinde yazar; yeni belgede boş bırakın.',
    },
    {
      key: 'investmentKind',
      label: 'Yatırım cinsi',
      kind: 'select',
      emptyLabel: 'Seçilmedi',
      options: Object.entries(INVESTMENT_KIND_LABELS).map(([value, label]) => ({ value, label })),
    },
    { ...choice('incomeTracking', 'Kazancın izlenmesi', INCOME_TRACKING_LABELS, 'ayri'), wide: true },
    {
      key: 'regimeOverride',
      label: 'Kullanım rejimi',
      kind: 'select',
      section: 'Tarihlerden türeyeni değiştirmek için',
      emptyLabel: 'Tarihlerden türetilsin',
      options: [
        { value: 'yeni', label: 'Yeni rejim (7555)' },
        { value: 'eski', label: 'Eski rejim' },
      ],
    },
    {
      key: 'asgariOverride',
      label: 'Alınmayan vergi',
      kind: 'select',
      emptyLabel: 'Tarihlerden türetilsin',
      options: [
        { value: 'dusulmez', label: 'Asgari vergiden düşülmez' },
        { value: 'dusulur', label: 'Asgari vergiden düşülür' },
      ],
    },
    { key: 'overrideReason', label: 'Değiştirme gerekçesi', kind: 'text', wide: true },
  ],
});
