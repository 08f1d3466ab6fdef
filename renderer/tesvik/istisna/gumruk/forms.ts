// The forms of a customs exemption file and of its records.
import { NAMED_CURRENCIES } from '#kit/form/currency-options.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import {
  type GumrukDeclaration,
  type GumrukFile,
  type GumrukFileList,
  type GumrukItem,
  type GumrukLine,
  istisnaGumrukBeyannameKaydet,
  istisnaGumrukDosyaKaydet,
  istisnaGumrukKalemKaydet,
  istisnaGumrukOlayKaydet,
  istisnaGumrukSatirKaydet,
} from '#shared/contracts/tesvik/istisna/gumruk.ts';
import type { IstisnaContext } from '#shared/contracts/tesvik/istisna/operations.ts';
import { ANSWER_LABELS } from '#shared/tesvik/istisna/catalogue.ts';
import {
  GUMRUK_APPROVAL_LABELS,
  GUMRUK_FILE_STATUS_LABELS,
  GUMRUK_PATHWAY_LABELS,
  GUMRUK_PERMIT_LABELS,
  GUMRUK_TAX_FIELD,
  GUMRUK_TAX_KEYS,
  GUMRUK_TAX_LABELS,
  GUMRUK_USAGE_LABELS,
} from '#shared/tesvik/istisna/gumruk/vocabulary.ts';
import { readDecimalText, typedDecimal } from '../decimal-text.ts';

const NOTE: ContractField = { key: 'note', label: 'Not', kind: 'textarea', wide: true };
/**
 * Appended only when an existing file, item or declaration line is edited; a new record has no
 * change to explain.
 */
const REASON: ContractField = { key: 'reason', label: 'Değişikliğin açıklaması', kind: 'text', wide: true };

/** What can't be read goes as typed: the operation's own words then stand at the field. */
const asDecimal = (typed: unknown) => (typeof typed === 'string' ? (readDecimalText(typed) ?? typed) : typed);

type Payload = Readonly<Record<string, unknown>>;

/**
 * Without a file this is the opening form, with one the edit form: that one argument switches the
 * wording, the starting row and the closing reason field. Document types and roles come from the
 * file list, so callers must have loaded it before they build the form.
 */
export function fileForm(
  companyId: string,
  { docTypes, roles }: GumrukFileList,
  projects: IstisnaContext['projects'],
  file?: GumrukFile,
): ContractForm {
  const offered = projects.map(({ id, code, title }) => ({ value: id, label: `${code} · ${title}` }));
  // With no file, or a file tied to no project, the id is null and no extra project option is
  // added below.
  const { projectId = null, projectLabel = null } = file ?? {};
  // True when the file's project isn't among those offered. With p1 and p2 on offer and a file
  // tied to p7, the select gets a third option for p7, made from the label stored on the file.
  // Without it the stored value would match no option in the select.
  const archived = projectId !== null && !offered.some(({ value }) => value === projectId);
  // Several roles may share a code, so the approver options pass through a map that keeps one per
  // code. Codes a, b, a give two options: a stays first but carries the label of its last entry.
  return {
    contract: istisnaGumrukDosyaKaydet,
    title: file ? 'Gümrük dosyasını düzenle' : 'Gümrük dosyası aç',
    submitLabel: file ? 'Güncelle' : 'Dosyayı kaydet',
    saved: file ? 'Gümrük dosyası güncellendi.' : 'Gümrük dosyası açıldı.',
    row: file,
    width: 760,
    // The company is no field of the form, so it is supplied here.
    fixed: () => ({ companyId }),
    fields: [
      { key: 'code', label: 'Dosya kodu', kind: 'text', required: true, maxLength: 40 },
      { key: 'title', label: 'Dosya adı', kind: 'text', required: true, maxLength: 200 },
      {
        key: 'pathway',
        label: 'Muafiyet yolu',
        kind: 'select',
        required: true,
        options: labelOptions(GUMRUK_PATHWAY_LABELS),
        initial: '5746_3_8',
      },
      {
        key: 'projectId',
        label: 'Destek projesi',
        kind: 'select',
        emptyLabel: 'Bağlı değil',
        options: archived ? [...offered, { value: projectId, label: `${projectLabel} (arşivde)` }] : offered,
      },
      {
        key: 'fileStatus',
        label: 'Dosyanın durumu',
        kind: 'select',
        required: true,
        options: labelOptions(GUMRUK_FILE_STATUS_LABELS),
        initial: 'hazirlaniyor',
        hint: 'Kapanan ya da iptal edilen dosyaya kayıt eklenemez.',
      },
      {
        key: 'approvalStage',
        label: 'Onay aşaması',
        kind: 'select',
        emptyLabel: 'Belirtilmedi',
        options: labelOptions(GUMRUK_APPROVAL_LABELS),
        section: 'Onay',
      },
      {
        key: 'approverRole',
        label: 'Onay makamı',
        kind: 'select',
        emptyLabel: 'Belirtilmedi',
        options: [...new Map(roles.map(({ code, label }) => [code, { value: code, label }])).values()],
      },
      { key: 'approvalRef', label: 'Onay yazısı', kind: 'text', maxLength: 120 },
      { key: 'approvalDate', label: 'Onay tarihi', kind: 'date' },
      {
        key: 'docTypeCode',
        label: 'Belge türü',
        kind: 'select',
        emptyLabel: 'Henüz yok',
        options: docTypes.map(({ code, label }) => ({ value: code, label })),
        section: 'Muafiyet belgesi',
      },
      { key: 'docNo', label: 'Belge numarası', kind: 'text', maxLength: 80 },
      { key: 'docDate', label: 'Belge tarihi', kind: 'date' },
      { key: 'docValidUntil', label: 'Geçerlilik tarihi', kind: 'date' },
      {
        key: 'docVerified',
        label: 'Belge türünün geçerliliğini resmî belge listesinden doğruladım',
        kind: 'check',
        wide: true,
      },
      NOTE,
      ...(file ? [REASON] : []),
    ],
  };
}

/**
 * Asks only for what the item, declaration, line and event forms use: the ids that tie a record to
 * its file, and the code shown as context. Any object with these will do, so a full detail isn't
 * needed.
 */
interface OpenFile {
  companyId: string;
  file: Pick<GumrukFile, 'id' | 'code'>;
}

const contextOf = ({ file }: OpenFile) => `Dosya: ${file.code}`;

/**
 * The quantity is put into the form in which it is typed before it fills the text field; asDecimal
 * turns it back on saving. Both directions have to stay paired.
 */
const typedItem = (item: GumrukItem) => ({ ...item, approvedQty: typedDecimal(item.approvedQty) });
/**
 * The fields look for flat tax names, so the nested taxes are spread out beside the line's own
 * values. The quantity comes after the spread because it must replace the stored one.
 */
const typedLine = (line: GumrukLine) => ({
  ...line,
  ...taxValues(line),
  qty: typedDecimal(line.qty),
});
/**
 * Serves both the item and the line form, whose quantity keys differ. Only a key that holds a
 * string yields an entry: a record with a text approvedQty and no qty gives approvedQty alone, and
 * one with a null approvedQty gives an empty object, so nothing is overwritten with a blank.
 */
const typedQuantities = (record: Payload) =>
  Object.fromEntries(
    ['approvedQty', 'qty'].flatMap((key) => {
      const stored = record[key];
      return typeof stored === 'string' ? [[key, typedDecimal(stored)]] : [];
    }),
  );

/**
 * Quantities make a round trip here: typedItem prepares the stored one for the field, and shape
 * reads the typed one back before it is sent.
 */
export const itemForm = (open: OpenFile, item?: GumrukItem): ContractForm => ({
  contract: istisnaGumrukKalemKaydet,
  title: item ? 'Kalemi düzenle' : 'Kalem ekle',
  context: contextOf(open),
  submitLabel: item ? 'Güncelle' : 'Kalemi kaydet',
  saved: 'Kalem kaydedildi.',
  row: item && typedItem(item),
  changed: typedQuantities,
  fixed: () => ({ companyId: open.companyId, fileId: open.file.id }),
  // An approved quantity left null or undefined isn't a string, so it passes through unchanged and
  // never becomes a zero.
  shape: (payload: Payload) => ({ ...payload, approvedQty: asDecimal(payload.approvedQty) }),
  fields: [
    { key: 'label', label: 'Eşya ya da makine', kind: 'text', required: true, wide: true, maxLength: 200 },
    { key: 'gtip', label: 'GTİP', kind: 'text', maxLength: 20, hint: 'Program GTİP tahmin etmez.' },
    { key: 'unit', label: 'Ölçü birimi', kind: 'text', maxLength: 20, placeholder: 'adet' },
    { key: 'approvedQty', label: 'Onaylı miktar', kind: 'text' },
    { key: 'approvedValueMinor', label: 'Onaylı değer', kind: 'money' },
    {
      key: 'currency',
      label: 'Belgenin para birimi',
      kind: 'select',
      emptyLabel: 'Belirtilmedi',
      options: NAMED_CURRENCIES,
    },
    {
      key: 'permitState',
      label: 'İzin / uygunluk',
      kind: 'select',
      required: true,
      options: labelOptions(GUMRUK_PERMIT_LABELS),
      initial: 'bilinmiyor',
    },
    { key: 'permitNote', label: 'İzin notu', kind: 'text', maxLength: 300 },
    { key: 'purpose', label: 'Araştırmadaki kullanım amacı', kind: 'textarea', wide: true },
    { key: 'description', label: 'Tanım', kind: 'textarea', wide: true },
    NOTE,
    ...(item ? [REASON] : []),
  ],
});

/**
 * Covers the heading of a declaration only. Its lines have a form of their own, which needs a
 * declaration that already exists.
 */
export const declarationForm = (open: OpenFile, declaration?: GumrukDeclaration): ContractForm => ({
  contract: istisnaGumrukBeyannameKaydet,
  title: declaration ? 'Beyanname başlığını düzenle' : 'İthalat beyannamesi ekle',
  context: contextOf(open),
  description:
    'Kısmi ithalat serbesttir: bir belge birden çok beyannameyle kullanılabilir. Beyanname tarihi belge tarihi ve geçerlilik süresi arasında olmalıdır. Kalemleri beyanname eklendikten sonra girersiniz.',
  submitLabel: declaration ? 'Güncelle' : 'Beyannameyi kaydet',
  saved: 'Beyanname kaydedildi.',
  row: declaration,
  // No field here collects lines, so an empty list is supplied for them; lineForm enters them one
  // by one under the declaration's id.
  fixed: () => ({ companyId: open.companyId, fileId: open.file.id, lines: [] }),
  fields: [
    { key: 'declarationNo', label: 'Beyanname numarası', kind: 'text', required: true, maxLength: 60 },
    { key: 'declarationDate', label: 'Beyanname tarihi', kind: 'date', required: true },
    NOTE,
  ],
});

/**
 * Only active items can be picked. The event form passes an initial id to preselect the row it was
 * opened from, whereas the line form passes none and leaves the choice to the user.
 */
const itemField = (items: readonly GumrukItem[], initial?: string): ContractField => ({
  key: 'itemId',
  label: 'Kalem',
  kind: 'select',
  required: true,
  options: items.filter(({ status }) => status === 'aktif').map(({ id, label }) => ({ value: id, label })),
  initial,
  absent: 'Kalemi seçin.',
});

/**
 * The one place where the flat field names are made, shared by the fields, by the reading of
 * stored taxes and by the rebuilding of the payload. The key "other", for example, gives
 * otherAssessedMinor, otherExempt and otherPaidMinor. A suffix changed anywhere else would break
 * the link between a field and its value.
 */
const taxFieldKeys = GUMRUK_TAX_KEYS.map((key) => ({
  key,
  label: GUMRUK_TAX_LABELS[GUMRUK_TAX_FIELD[key]],
  assessed: `${key}AssessedMinor`,
  exempt: `${key}Exempt`,
  paid: `${key}PaidMinor`,
}));

/**
 * Each tax gives three fields, and only the first names the section, so the tax's label heads its
 * group once. Exemption starts as unknown, so that nothing is claimed before the user answers;
 * only "other" starts as not exempt.
 */
const taxFields = taxFieldKeys.flatMap(({ key, label, assessed, exempt, paid }): ContractField[] => [
  { key: assessed, label: 'Tahakkuk eden', kind: 'money', section: label },
  {
    key: exempt,
    label: 'Muaf mı?',
    kind: 'select',
    required: true,
    options: labelOptions(ANSWER_LABELS),
    initial: key === 'other' ? 'hayir' : 'bilinmiyor',
  },
  { key: paid, label: 'Ödenen', kind: 'money' },
]);

/** The stored taxes under the names of their fields. */
const taxValues = ({ taxes }: GumrukLine) =>
  Object.fromEntries(
    taxFieldKeys.flatMap(({ key, assessed, exempt, paid }) => [
      [assessed, taxes[key].assessedMinor],
      [exempt, taxes[key].exempt],
      [paid, taxes[key].paidMinor],
    ]),
  );

/**
 * The reverse of taxValues: flat fields go back into one object per tax. With otherAssessedMinor
 * 5000, otherExempt "hayir" and otherPaidMinor 5000, the result holds other with assessedMinor
 * 5000, exempt "hayir" and paidMinor 5000. Each tax key gets an entry even when its amounts were
 * left blank.
 */
const taxesOf = (payload: Payload) =>
  Object.fromEntries(
    taxFieldKeys.map(({ key, assessed, exempt, paid }) => [
      key,
      { assessedMinor: payload[assessed], exempt: payload[exempt], paidMinor: payload[paid] },
    ]),
  );

/**
 * Needs a saved declaration, since its id goes into the payload and its number into the context
 * line. An existing line switches the form to editing and adds the reason field.
 */
export const lineForm = (
  open: OpenFile,
  items: readonly GumrukItem[],
  declaration: Pick<GumrukDeclaration, 'id' | 'declarationNo'>,
  line?: GumrukLine,
): ContractForm => ({
  contract: istisnaGumrukSatirKaydet,
  title: line ? 'Beyanname kalemini düzenle' : 'Beyanname kalemi ekle',
  context: `${contextOf(open)} · Beyanname: ${declaration.declarationNo}`,
  description: 'Her vergiyi beyannamedeki tahakkukuyla yazın; bilmediğiniz tutarı boş bırakın.',
  submitLabel: line ? 'Güncelle' : 'Kalemi kaydet',
  saved: 'Beyanname kalemi kaydedildi.',
  row: line && typedLine(line),
  changed: typedQuantities,
  width: 760,
  fixed: () => ({ companyId: open.companyId, fileId: open.file.id, declarationId: declaration.id }),
  // The payload is spread first so that the converted quantity replaces the typed one. The flat
  // tax fields stay in it beside the nested taxes built from them.
  shape: (payload) => ({
    ...payload,
    qty: asDecimal(payload.qty),
    taxes: taxesOf(payload),
  }),
  fields: [
    itemField(items),
    { key: 'qty', label: 'Beyan edilen miktar', kind: 'text', required: true },
    { key: 'valueMinor', label: 'Beyan edilen değer', kind: 'money' },
    {
      key: 'currency',
      label: 'Para birimi',
      kind: 'select',
      emptyLabel: 'Belirtilmedi',
      options: NAMED_CURRENCIES,
    },
    { key: 'fxRate', label: 'TL kuru', kind: 'exchangeRate' },
    { key: 'fxDate', label: 'Kur tarihi', kind: 'date' },
    ...taxFields,
    ...(line ? [REASON] : []),
  ],
});

/**
 * Takes no existing event, so it can only add one and has neither a starting row nor a reason
 * field. The meaning of the quantity depends on the kind: for a revision it is the new approved
 * quantity, not a difference from the old one.
 */
export const eventForm = (open: OpenFile, items: readonly GumrukItem[], itemId?: string): ContractForm => ({
  contract: istisnaGumrukOlayKaydet,
  title: 'Kullanım / olay kaydet',
  context: contextOf(open),
  description:
    'Kullanıma alma, amaç dışı kullanım ya da devir, iade / ihraç, belge revizyonu (yeni onaylı miktar) ve kalem kapanışı burada kaydedilir. Amaç dışı kullanımda muafiyetin geri alınması gündeme gelir; yaptırım tutarı hesaplanmaz.',
  submitLabel: 'Olayı kaydet',
  saved: 'Olay kaydedildi.',
  fixed: () => ({ companyId: open.companyId, fileId: open.file.id }),
  // The fallback applies only to a null or undefined quantity. A typed "0" is kept, and a quantity
  // given with a closing is converted and sent like that of any other kind.
  shape: (payload) => ({
    ...payload,
    // Only a closing needs no quantity; anything else without one is refused at its field.
    qty: asDecimal(payload.qty ?? (payload.kind === 'kapanis' ? null : '')),
  }),
  fields: [
    itemField(items, itemId),
    {
      key: 'kind',
      label: 'Olay',
      kind: 'select',
      required: true,
      options: labelOptions(GUMRUK_USAGE_LABELS),
      initial: 'kullanimda',
    },
    { key: 'eventDate', label: 'Olay tarihi', kind: 'date', required: true },
    {
      key: 'qty',
      label: 'Miktar',
      kind: 'text',
      hint: 'Revizyonda yeni onaylı miktar; kapanışta boş bırakılabilir.',
    },
    { key: 'evidenceRef', label: 'Kanıt referansı', kind: 'text', maxLength: 300 },
    {
      key: 'note',
      label: 'Açıklama',
      kind: 'textarea',
      wide: true,
      hint: 'Amaç dışı kullanımda zorunludur (kanıt referansı da yeterlidir).',
    },
  ],
});
