// The forms of intellectual property, its incomes and its tasks.
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import {
  type FikriHaklarView,
  girisFikriHakKaydet,
  girisIpGelirKaydet,
  girisIpGorevKaydet,
} from '#shared/contracts/tesvik/girisim/intellectual-property.ts';
import { ARGE_IND_SIDE_LABELS } from '#shared/tesvik/arge/records.ts';
import {
  GIRIS_IP_HOLDER_LABELS,
  GIRIS_IP_INCOME_KIND_LABELS,
  GIRIS_IP_STAGE_LABELS,
  GIRIS_IP_SUPPORT_LABELS,
  GIRIS_IP_TASK_KIND_LABELS,
  GIRIS_IP_TYPE_LABELS,
  GIRIS_TRI_STATE_LABELS,
} from '#shared/tesvik/girisim/ip-values.ts';
import { choice, linkField, NOTE_FIELD } from './girisim-ortak.tsx';
import { recordForm } from './startup-forms.ts';

/**
 * The row types are taken from the contract's view, so they follow it when it changes. An income
 * row wraps its record in `income` beside the calculated parts, while a task row is the record
 * itself; that is why the two forms below take their `row` differently.
 */
export type AssetRow = FikriHaklarView['assets'][number];
export type IncomeRow = AssetRow['incomes'][number];
export type TaskRecord = AssetRow['tasks'][number];

/**
 * Depends on no loaded data, so one constant list serves new and existing rights. Each `choice`
 * without an `initial` starts at the first entry of its label table, so reordering a table changes
 * what a new right begins with.
 */
const ASSET_FIELDS: readonly ContractField[] = [
  {
    key: 'title',
    label: 'Hak adı',
    kind: 'text',
    required: true,
    absent: 'Hak adı en az 2 karakter olmalıdır.',
  },
  choice('ipType', 'Tür', GIRIS_IP_TYPE_LABELS),
  choice('stage', 'Aşama', GIRIS_IP_STAGE_LABELS, { hint: 'Başvuru yapmış olmak tescil demek değildir.' }),
  { key: 'officeRef', label: 'Başvuru ya da tescil numarası', kind: 'text' },
  choice('holder', 'Hak sahibi', GIRIS_IP_HOLDER_LABELS),
  { key: 'applicationOn', label: 'Başvuru tarihi', kind: 'date' },
  { key: 'registeredOn', label: 'Belge (tescil) tarihi', kind: 'date' },
  { key: 'protectionEndsOn', label: 'Korumanın bitişi', kind: 'date' },
  choice('argeInTurkey', "Türkiye'deki Ar-Ge faaliyetinin sonucu mu?", GIRIS_TRI_STATE_LABELS, {
    section: 'İstisna koşulları',
  }),
  choice('tgbOverlap', 'Gelir teknokent istisnasına da konu mu?', GIRIS_TRI_STATE_LABELS),
  choice('supportState', 'Kamu desteği', GIRIS_IP_SUPPORT_LABELS),
  { key: 'ttoNote', label: 'Teknoloji transfer ofisi notu', kind: 'textarea', wide: true },
  NOTE_FIELD,
];

/**
 * Without `row` the form is for a new right, with it for changing that one.
 */
export const assetForm = (companyId: string | undefined, row?: AssetRow['asset']): ContractForm =>
  recordForm(girisFikriHakKaydet, 'Fikrî hak', ASSET_FIELDS, companyId, row);

/** A record stays with the right under which it was made. */
function assetField(
  assets: readonly AssetRow[],
  companyId: string | undefined,
  fixed: boolean,
): ContractField {
  // For an existing record nothing is filtered out, so its right stays in the list even if
  // archived since. A new record is offered only active rights of the current company. With one
  // active and one archived right, a new income sees one choice and an existing one sees both.
  const open = assets.filter(
    ({ asset }) => fixed || (asset.companyId === companyId && asset.status === 'aktif'),
  );
  // The names go in without an `archived` flag, so no mark is added to them. When no right is
  // open, `initial` is undefined and the required field answers with its `absent` text, which
  // tells the user to add a right first.
  return linkField(
    'assetId',
    'Fikrî hak',
    open.map(({ asset: { id, title } }) => ({ id, name: title })),
    {
      required: true,
      wide: true,
      disabled: fixed,
      initial: open[0]?.asset.id,
      absent: 'Önce bir fikrî hak ekleyin ve seçin.',
    },
  );
}

/**
 * The presence of `row` also locks the choice of the right, so an income cannot be moved to
 * another one by editing it.
 */
export function incomeForm(
  assets: readonly AssetRow[],
  companyId: string | undefined,
  row?: IncomeRow['income'],
): ContractForm {
  // Built anew on each call because the first field depends on the rights loaded. The side of the
  // counterparty starts at 'belirsiz' and not at the first label, so an untouched field claims
  // nothing about where that party is.
  const fields: ContractField[] = [
    assetField(assets, companyId, row !== undefined),
    { key: 'incomeOn', label: 'Gelir tarihi', kind: 'date', required: true, absent: 'Gelir tarihini seçin.' },
    choice('kind', 'Gelir türü', GIRIS_IP_INCOME_KIND_LABELS),
    {
      key: 'amountMinor',
      label: 'Gelir tutarı',
      kind: 'money',
      required: true,
      absent: 'Gelir tutarını yazın.',
    },
    {
      key: 'attributedMinor',
      label: 'Buluşa atfedilen kazanç',
      kind: 'money',
      hint: 'İstisna bu tutardan hesaplanır; gelirden büyük olamaz.',
    },
    { key: 'attributionBasis', label: 'Kazancın buluşa atfedilme dayanağı', kind: 'text', wide: true },
    choice('counterpartySide', 'Karşı tarafın yeri', ARGE_IND_SIDE_LABELS, { initial: 'belirsiz' }),
    { key: 'counterpartyName', label: 'Karşı taraf', kind: 'text' },
    { key: 'documentRef', label: 'Belge numarası', kind: 'text' },
    NOTE_FIELD,
  ];
  return recordForm(girisIpGelirKaydet, 'Fikrî hak geliri', fields, companyId, row);
}

/**
 * Follows the same pattern as incomeForm: the right can be chosen for a new task and is locked
 * once a `row` is given.
 */
export function taskForm(
  assets: readonly AssetRow[],
  companyId: string | undefined,
  row?: TaskRecord,
): ContractForm {
  // An `absent` text also answers a value that is there but refused: the title 'ab' gives the same
  // message as an empty one. 'done' and 'doneOn' are separate fields, and neither carries a text
  // here for a done task without a date; that message does not come from this list.
  const fields: ContractField[] = [
    assetField(assets, companyId, row !== undefined),
    choice('kind', 'Görev türü', GIRIS_IP_TASK_KIND_LABELS, { initial: 'yillik_ucret' }),
    {
      key: 'title',
      label: 'Görev',
      kind: 'text',
      required: true,
      absent: 'Görev adı en az 3 karakter olmalıdır.',
    },
    { key: 'dueOn', label: 'Son tarih', kind: 'date' },
    { key: 'feeMinor', label: 'Ücret', kind: 'money' },
    { key: 'done', label: 'Tamamlandı', kind: 'check' },
    { key: 'doneOn', label: 'Tamamlanma tarihi', kind: 'date' },
    { key: 'reference', label: 'Referans', kind: 'text' },
    NOTE_FIELD,
  ];
  return recordForm(girisIpGorevKaydet, 'Fikrî hak görevi', fields, companyId, row);
}
