// The forms of fund obligations and of the investments made for them.
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import {
  girisYatirimKaydet,
  girisYukumlulukKaydet,
  type YukumlulukView,
} from '#shared/contracts/tesvik/girisim/obligations.ts';
import {
  GIRIS_ELIGIBILITY_LABELS,
  GIRIS_VC_INSTRUMENT_LABELS,
  GIRIS_VC_REGIME_LABELS,
} from '#shared/tesvik/girisim/obligation-values.ts';
import { choice, linkField, NOTE_FIELD } from './girisim-ortak.tsx';
import { recordForm } from './startup-forms.ts';

/**
 * Both row types are read out of the contract's view type by index, so a change to the view
 * reaches these forms and the screen's columns as a type error rather than as a silent mismatch.
 */
export type ObligationRow = YukumlulukView['rows'][number];
export type InvestmentRow = ObligationRow['investments'][number];

const YEAR = 'Yılı dört haneli yazın (örn. 2025).';

/**
 * Nothing here depends on a company or a row, so one list serves both the new and the edit form.
 * The income year and the fund year are separate required fields because, as the hint tells the
 * user, the parameter and the default deadline follow the fund year: with 2025 there and no
 * deadline entered, the stated rule gives the end of 2025. The declared amount stays optional,
 * since blank means unknown and not zero.
 */
const OBLIGATION_FIELDS: readonly ContractField[] = [
  choice('regime', 'Yükümlülüğü doğuran hüküm', GIRIS_VC_REGIME_LABELS, { wide: true }),
  {
    key: 'label',
    label: 'Kayıt adı',
    kind: 'text',
    required: true,
    absent: 'Kayıt adı en az 2 karakter olmalıdır.',
  },
  {
    key: 'incomeYear',
    label: 'Kazanç (indirim) yılı',
    kind: 'integer',
    required: true,
    absent: YEAR,
    hint: 'İstisna ya da indirimden yararlanılan dönem.',
  },
  {
    key: 'declarationYear',
    label: 'Beyan yılı',
    kind: 'integer',
    hint: 'Yıllık beyannamenin verildiği yıl.',
  },
  {
    key: 'fundYear',
    label: 'Fon ayırma (geçici hesabın oluştuğu) yıl',
    kind: 'integer',
    required: true,
    absent: YEAR,
    hint: 'Parametre bu yıla göre seçilir; son yatırım tarihi de bu yılın sonudur. Yalnız gelir yılına bakılmaz.',
  },
  {
    key: 'sourceAmountMinor',
    label: 'Beyannameden istisna edilen kazanç / yararlanılan indirim',
    kind: 'money',
    wide: true,
    hint: 'Beyanname ya da hesap tablosundaki tutar. Bilmiyorsanız boş bırakın; sıfır varsayılmaz.',
  },
  {
    key: 'investDeadline',
    label: 'Son yatırım tarihi (belgeden)',
    kind: 'date',
    hint: 'Boşsa kanundaki kural uygulanır: geçici hesabın oluştuğu yılın sonu.',
  },
  {
    key: 'requiredManualMinor',
    label: 'Yükümlülük tutarı (beyan hesabından, isteğe bağlı)',
    kind: 'money',
    hint: 'Doluysa parametreden hesaplanan tutarın yerine bu tutar kullanılır.',
  },
  { key: 'requiredManualBasis', label: 'Elle yazılan tutarın dayanağı', kind: 'text', wide: true },
  NOTE_FIELD,
];

/**
 * Leaving out the row gives the form for a new record, titled "Yeni yükümlülük kaydı"; passing one
 * gives the edit form, titled "Yükümlülük kaydı düzenleme".
 */
export const obligationForm = (
  companyId: string | undefined,
  row?: ObligationRow['obligation'],
): ContractForm => recordForm(girisYukumlulukKaydet, 'Yükümlülük kaydı', OBLIGATION_FIELDS, companyId, row);

/**
 * Only the obligation part of a row is needed, but a whole row fits the type too, which is how the
 * screen calls it.
 */
export function investmentForm(
  { obligation }: Pick<ObligationRow, 'obligation'>,
  row?: InvestmentRow['investment'],
): ContractForm {
  // Built on each call because the first field is tied to one obligation. That link has a single
  // option, preselected and disabled, so the user sees which obligation the investment belongs to
  // but cannot move it to another.
  const fields: ContractField[] = [
    linkField('obligationId', 'Yükümlülük', [{ id: obligation.id, name: obligation.label }], {
      required: true,
      wide: true,
      disabled: true,
      initial: obligation.id,
      absent: 'Önce bir yükümlülük kaydı seçin ya da oluşturun.',
    }),
    {
      key: 'label',
      label: 'Yatırım adı',
      kind: 'text',
      required: true,
      absent: 'Yatırım adı en az 2 karakter olmalıdır.',
    },
    choice('instrument', 'Yatırım aracı', GIRIS_VC_INSTRUMENT_LABELS),
    choice('eligibility', 'Uygunluk', GIRIS_ELIGIBILITY_LABELS, {
      hint: 'Yalnız uygun ve süresinde ödenen yatırım sayılır.',
    }),
    { key: 'counterparty', label: 'Fon ya da girişim', kind: 'text' },
    { key: 'commitmentMinor', label: 'Taahhüt', kind: 'money', hint: 'Taahhüt yatırım sayılmaz.' },
    { key: 'paidMinor', label: 'Ödenen', kind: 'money' },
    { key: 'paidOn', label: 'Ödeme tarihi', kind: 'date' },
    { key: 'marketValueMinor', label: 'Piyasa değeri', kind: 'money', hint: 'Yalnız bilgi içindir.' },
    {
      key: 'fulfilledMinor',
      label: 'Belgede yükümlülüğe sayılan tutar',
      kind: 'money',
      hint: 'Ödemenin yalnız bir kısmı sayılıyorsa yazın.',
    },
    { key: 'fulfilledBasis', label: 'Bu tutarın dayanağı', kind: 'text' },
    { key: 'evidenceRef', label: 'Belge', kind: 'text' },
    NOTE_FIELD,
  ];
  // The company comes from the obligation and not from the page's scope, so a new investment is
  // filed under the same company as its obligation.
  return recordForm(girisYatirimKaydet, 'Yatırım satırı', fields, obligation.companyId, row);
}
