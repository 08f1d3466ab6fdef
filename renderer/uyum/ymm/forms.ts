import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import {
  type YmmDosya,
  type YmmDosyaDetay,
  ymmDosyaKaydet,
  ymmKalemKaydet,
} from '#shared/contracts/uyum/ymm.ts';
import { fiscalYears, type PeriodDays } from '#shared/sirket/periods/fiscal-year.ts';
import { formatPeriod, type PeriodLength } from '#shared/sirket/periods/periods.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { minorToMoneyText } from '#shared/text/money-input.ts';
import { labelOptions } from '#shared/text/options.ts';
import { YMM_DOC_STATE_LABELS, YMM_FILE_PHASE_LABELS } from '#shared/uyum/ymm/files.ts';

export type YmmItem = YmmDosyaDetay['items'][number];

const NOTE = { key: 'note', label: 'Not', kind: 'textarea', wide: true } as const;

export const fileForm = (
  companyId: string | undefined,
  periods: readonly (PeriodLength & PeriodDays & { id: string })[],
  row?: YmmDosya,
): ContractForm => ({
  contract: ymmDosyaKaydet,
  row,
  title: row ? 'YMM dosyasını düzenle' : 'YMM dosyası ekle',
  description: 'Dosya bir hazırlık kaydıdır; gerçek YMM imzası ya da tasdik raporu yerine geçmez.',
  submitLabel: row ? 'Güncelle' : 'Kaydet',
  saved: 'YMM dosyası kaydedildi.',
  fixed: () => ({ companyId: row?.companyId ?? companyId }),
  fields: [
    {
      key: 'title',
      label: 'Dosya adı',
      kind: 'text',
      wide: true,
      required: true,
      hint: 'Örnek: 2025 kurumlar vergisi YMM hazırlık dosyası.',
      absent: 'Dosya adı en az 3 karakter olmalıdır.',
    },
    {
      key: 'taxKind',
      label: 'Vergi türü',
      kind: 'select',
      required: true,
      options: labelOptions({ KV: 'Kurumlar vergisi', GV: 'Gelir vergisi' }),
      initial: 'KV',
    },
    {
      key: 'year',
      label: 'Hesap dönemi yılı',
      kind: 'integer',
      required: true,
      initial: String(new Date().getFullYear() - 1),
    },
    {
      key: 'periodId',
      label: 'Hesap dönemi (isteğe bağlı)',
      kind: 'select',
      emptyLabel: '— yalnız yıl —',
      options: periods
        .filter(fiscalYears(periods).closesYear)
        .map((period) => ({ value: period.id, label: formatPeriod(period) })),
      hint: 'Seçerseniz eşik ve süreler dönem sonuna göre okunur.',
    },
    {
      key: 'phase',
      label: 'Aşama',
      kind: 'select',
      required: true,
      options: labelOptions(YMM_FILE_PHASE_LABELS),
      initial: 'hazirlik',
    },
    NOTE,
  ],
});

export const itemForm = (
  { id: fileId, companyId }: YmmDosya,
  { kalemId, kalemAd, mevzuat, bagNote, documents, record, checkedMinor }: YmmItem,
): ContractForm => ({
  contract: ymmKalemKaydet,
  row: record,
  title: kalemAd,
  description: `${mevzuat}. ${bagNote ?? ''}`.trim(),
  submitLabel: 'Kaydet',
  saved: 'Kalem kaydedildi.',
  fixed: () => ({ companyId, fileId, kalemId }),
  check: ({ docState, docRef }) => ({
    docRef:
      docState === 'var' && !String(docRef).trim() && 'Belge var için belge adını ya da numarasını yazın.',
  }),
  fields: [
    {
      key: 'declaredMinor',
      label: 'Beyannamedeki tutar (TL)',
      kind: 'money',
      // The user sees the amount in the form before it is saved.
      initial: checkedMinor === null ? undefined : minorToMoneyText(checkedMinor),
      hint:
        checkedMinor === null
          ? 'Beyannamede bu kalem için yazdığınız tutar. Bilmiyorsanız boş bırakın; sıfır sayılmaz.'
          : `49 No'lu Tebliğ Kontrolünde ${formatMoneyMinor(checkedMinor)} yazılmış.`,
    },
    {
      key: 'docState',
      label: 'Belge durumu',
      kind: 'select',
      required: true,
      options: labelOptions(YMM_DOC_STATE_LABELS),
      initial: 'bekliyor',
    },
    {
      key: 'docRef',
      label: 'Belge adı / numarası',
      kind: 'text',
      wide: true,
      hint: `Beklenen belgeler: ${documents.join('; ')}. "Belge var" için zorunludur.`,
    },
    NOTE,
  ],
});
