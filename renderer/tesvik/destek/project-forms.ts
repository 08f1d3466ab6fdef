// The forms of workplaces, of support projects and of what stands under a project.
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import {
  type DestekGelir,
  type DestekGider,
  type DestekZaman,
  destekGelirKaydet,
  destekGiderKaydet,
  destekZamanKaydet,
} from '#shared/contracts/tesvik/destek/entries.ts';
import type { KatalogView } from '#shared/contracts/tesvik/destek/programs.ts';
import {
  type DestekIsPaketi,
  type DestekProjeKarti,
  type DestekTaraf,
  destekIsPaketiKaydet,
  destekIsyeriKaydet,
  destekProjeKaydet,
  destekTarafKaydet,
  type ProjeAyrinti,
  type ProjelerView,
} from '#shared/contracts/tesvik/destek/projects.ts';
import {
  EXPENSE_KIND_LABELS,
  PARTY_ROLE_LABELS,
  PROJECT_PHASE_LABELS,
  REVENUE_KIND_LABELS,
  WORKPLACE_KIND_LABELS,
} from '#shared/tesvik/destek/projects.ts';
import { choice } from '../arge/center-forms.ts';

/**
 * The type is read off the view's own array, so a change to the contract's output reaches the form
 * below and the workplace table of the projects screen without a second definition to keep in
 * step.
 */
export type WorkplaceRow = ProjelerView['workplaces'][number];

/**
 * One field list serves both adding and editing: the presence of row switches the title, button
 * text and success message, and hands the stored record to the form. The row's company name goes
 * before the passed label, since a list that spans companies can hold a row of another company
 * than the one passed in.
 */
export function workplaceForm(company: { id: string; label: string }, row?: WorkplaceRow): ContractForm {
  return {
    contract: destekIsyeriKaydet,
    row,
    title: row ? 'İşyeri / şubeyi düzenle' : 'Yeni işyeri / şube',
    description: 'Bölge, merkez ve belge bilgisi şirket düzeyinde değil, bu işyeri kaydında tutulur.',
    context: `Şirket: ${row?.companyName ?? company.label}`,
    submitLabel: row ? 'Güncelle' : 'İşyerini kaydet',
    saved: row ? 'İşyeri güncellendi.' : 'İşyeri eklendi.',
    // The form has no company field, so the id is supplied here. The row's company wins on an
    // edit: the projects screen passes an empty id when no company is chosen, and that must not
    // replace the stored one.
    fixed: () => ({ companyId: row?.companyId ?? company.id }),
    fields: [
      { key: 'name', label: 'Ad', kind: 'text', required: true, wide: true, absent: 'İşyeri adını yazın.' },
      choice('kind', 'Tür', WORKPLACE_KIND_LABELS, 'sube'),
      {
        key: 'zoneName',
        label: 'Bölge / merkez adı',
        kind: 'text',
        hint: 'Teknokent, TEKMER, organize sanayi ya da Ar-Ge merkezi adı.',
      },
      { key: 'documentRef', label: 'Belge numarası', kind: 'text' },
      { key: 'documentDate', label: 'Belge tarihi', kind: 'date' },
      { key: 'validFrom', label: 'Geçerlilik başlangıcı', kind: 'date' },
      { key: 'validTo', label: 'Geçerlilik bitişi', kind: 'date' },
    ],
  };
}

/** A list's active records; the one that the edited record names stays a choice. */
export const activeOptions = <Item extends { id: string; status: string }>(
  items: readonly Item[],
  chosen: string | null | undefined,
  label: (item: Item) => string,
) =>
  items
    .filter(({ id, status }) => status === 'aktif' || id === chosen)
    .map((item) => ({ value: item.id, label: label(item) }));

/**
 * An edited record passes its stored programme id as chosen, which keeps that programme in the
 * list even when it is no longer active. Without it the select would have no entry for the stored
 * value. A new record passes undefined, which matches no id, so it gets active programmes only.
 */
export const programOptions = ({ programs }: KatalogView, chosen: string | null | undefined) =>
  activeOptions(programs, chosen, ({ code, name }) => `${code} · ${name}`);

/**
 * Calls of different programmes stand in one list, so each title is led by its programme's code. A
 * call that takes no applications is marked, not removed: a project that applied while it was open
 * must still be able to show it.
 */
export const callOptions = ({ programs, calls }: KatalogView, chosen: string | null | undefined) => {
  // The map is built from the whole programme list, without the status filter, so an active call
  // under an archived programme still gets its code. The question mark appears only when the
  // programme id isn't in the catalogue at all.
  const codes = new Map(programs.map(({ id, code }) => [id, code]));
  // A call titled "2. dönem" of a programme with code "P1" reads "P1 · 2. dönem", and "P1 · 2.
  // dönem (başvuruya kapalı)" once acceptsApplications is false.
  return activeOptions(
    calls,
    chosen,
    ({ programId, title, acceptsApplications }) =>
      `${codes.get(programId) ?? '?'} · ${title}${acceptsApplications ? '' : ' (başvuruya kapalı)'}`,
  );
};

/**
 * The option lists are computed once, when the form is built, so both the projects view and the
 * catalogue must be loaded before the call. The projects screen holds its add button and edit
 * action back until they are.
 */
export function projectForm(
  company: { id: string; label: string },
  { workplaces }: ProjelerView,
  catalogue: KatalogView,
  row?: DestekProjeKarti,
): ContractForm {
  // This one id decides both the company the project is saved under and which workplaces are
  // offered, so the two can't drift apart. Filter the workplaces by anything else and a project
  // could be tied to another company's workplace.
  const companyId = row?.companyId ?? company.id;
  return {
    contract: destekProjeKaydet,
    row,
    title: row ? 'Projeyi düzenle' : 'Yeni destek projesi',
    description: 'Başvurmuş olmak kabul edilmiş olmak değildir: kabul, onay numarası ve tarihiyle yazılır.',
    context: `Şirket: ${row?.companyName ?? company.label}`,
    submitLabel: row ? 'Güncelle' : 'Projeyi kaydet',
    saved: row ? 'Proje güncellendi.' : 'Proje eklendi.',
    width: 720,
    // These values have no field but are sent with the save. The certificate link is passed on as
    // stored, so an edit doesn't drop it. The version survives only while the programme is
    // unchanged: with a stored programme "p1" and version "v3", saving "p1" sends "v3" and saving
    // "p2" sends null. A stored null programme is compared as an empty string, the value of an
    // empty select. A new project sends null.
    fixed: ({ programId }) => ({
      companyId,
      certificateId: row?.certificateId,
      // A version is of one programme.
      versionId: row && programId === (row.programId ?? '') ? row.versionId : null,
    }),
    fields: [
      { key: 'code', label: 'Proje kodu', kind: 'text', required: true, absent: 'Proje kodunu yazın.' },
      choice('phase', 'Aşama', PROJECT_PHASE_LABELS, 'taslak'),
      {
        key: 'title',
        label: 'Proje adı',
        kind: 'text',
        required: true,
        wide: true,
        absent: 'Proje adını yazın.',
      },
      {
        key: 'workplaceId',
        label: 'İşyeri',
        kind: 'select',
        emptyLabel: 'Seçilmedi',
        options: activeOptions(
          workplaces.filter((workplace) => workplace.companyId === companyId),
          row?.workplaceId,
          ({ name }) => name,
        ),
      },
      { key: 'budgetMinor', label: 'Bütçe', kind: 'money' },
      {
        key: 'programId',
        label: 'Destek programı',
        kind: 'select',
        emptyLabel: 'Seçilmedi',
        options: programOptions(catalogue, row?.programId),
      },
      {
        key: 'callId',
        label: 'Çağrı',
        kind: 'select',
        emptyLabel: 'Seçilmedi',
        options: callOptions(catalogue, row?.callId),
        hint: 'Yeni başvuru yalnız açık çağrıya kaydedilir.',
      },
      { key: 'startDate', label: 'Başlangıç', kind: 'date', section: 'Süre ve onay' },
      { key: 'endDate', label: 'Bitiş', kind: 'date' },
      {
        key: 'approvalRef',
        label: 'Onay numarası',
        kind: 'text',
        hint: 'Kendi Ar-Ge ya da tasarım merkezinizdeki projede gerekmez; projeyi önce Ar-Ge / Tasarım Merkezi ve Projeler ekranında merkeze bağlayın.',
      },
      { key: 'approvalDate', label: 'Onay tarihi', kind: 'date' },
      { key: 'zoneName', label: 'Bölge / merkez adı', kind: 'text' },
      { key: 'documentRef', label: 'Belge / sözleşme numarası', kind: 'text' },
    ],
  };
}

/** What all forms of a project's records have in common. */
const under = ({ id, companyId, code, title }: DestekProjeKarti, fixed: object = {}) => ({
  context: `Proje: ${code} · ${title}`,
  // The company is taken from the project card, not from the page's scope, so a record ends up
  // under the same company as its project. The extra values are spread last and would win over the
  // two ids; the time form is the one caller that passes them.
  fixed: () => ({ companyId, projectId: id, ...fixed }),
});

/**
 * Builds an optional select: it isn't marked required, and the empty choice stands for no link.
 * Undefined options leave the key out altogether, while an empty array is truthy and stays, so a
 * project without work packages still gets a select with an empty list.
 */
const link = (key: string, label: string, options: ContractField['options']): ContractField => ({
  key,
  label,
  kind: 'select',
  emptyLabel: 'Seçilmedi',
  ...(options && { options }),
});

/**
 * The detail belongs to one project, so only that project's packages are offered. The chosen id
 * keeps an archived package selectable on the record that already names it.
 */
const packageField = ({ packages }: ProjeAyrinti, chosen?: string | null) =>
  link(
    'workPackageId',
    'İş paketi',
    activeOptions(packages, chosen, ({ code, title }) => `${code} · ${title}`),
  );
/**
 * Follows the same rule as the package select, but the label is the bare name, as a party has no
 * code in its form.
 */
const partyField = ({ parties }: ProjeAyrinti, chosen?: string | null) =>
  link(
    'partyId',
    'Taraf',
    activeOptions(parties, chosen, ({ name }) => name),
  );

/**
 * The key is a parameter because each kind of record names its date differently: workDate,
 * expenseDate and revenueDate. The rest, including the message for a missing date, stays the same
 * for all three.
 */
const dateField = (key: string): ContractField => ({
  key,
  label: 'Tarih',
  kind: 'date',
  required: true,
  absent: 'Tarihi seçin.',
});
/**
 * Expenses and revenues share this one object, so it must not be changed in place. The time form
 * writes its own description field instead, because there the text is optional.
 */
const descriptionField: ContractField = {
  key: 'description',
  label: 'Açıklama',
  kind: 'text',
  required: true,
  wide: true,
};

/**
 * Like the other forms of a project's records, it takes the whole project detail first and an
 * optional row second, so callers can treat them alike, though only the project is read here. The
 * names saved here become the labels of the party select in the time, expense and revenue forms.
 */
export const partyForm = ({ project }: ProjeAyrinti, row?: DestekTaraf): ContractForm => ({
  ...under(project),
  contract: destekTarafKaydet,
  row,
  title: row ? 'Tarafı düzenle' : 'Taraf ekle',
  submitLabel: row ? 'Güncelle' : 'Tarafı kaydet',
  saved: row ? 'Taraf güncellendi.' : 'Taraf eklendi.',
  fields: [
    { key: 'name', label: 'Ad', kind: 'text', required: true, wide: true, absent: 'Taraf adını yazın.' },
    choice('role', 'Rol', PARTY_ROLE_LABELS),
    { key: 'isOwn', label: 'Şirketin kendisi', kind: 'check' },
  ],
});

/**
 * Code and name are both required because the package select joins them into one label, such as
 * "IP1 · Tasarım". Dates and budget may stay empty.
 */
export const packageForm = ({ project }: ProjeAyrinti, row?: DestekIsPaketi): ContractForm => ({
  ...under(project),
  contract: destekIsPaketiKaydet,
  row,
  title: row ? 'İş paketini düzenle' : 'İş paketi ekle',
  submitLabel: row ? 'Güncelle' : 'İş paketini kaydet',
  saved: row ? 'İş paketi güncellendi.' : 'İş paketi eklendi.',
  fields: [
    { key: 'code', label: 'Kod', kind: 'text', required: true, absent: 'İş paketi kodunu yazın.' },
    { key: 'title', label: 'Ad', kind: 'text', required: true, absent: 'İş paketi adını yazın.' },
    { key: 'startDate', label: 'Başlangıç', kind: 'date' },
    { key: 'endDate', label: 'Bitiş', kind: 'date' },
    { key: 'budgetMinor', label: 'Bütçe', kind: 'money' },
  ],
});

/**
 * The workplace has no field here, so the stored one is passed through the fixed values; otherwise
 * an edit would send the record without it. A new record passes undefined. Time is entered in
 * whole minutes, so a day of 8 hours is 480. The cost may stay empty, which means unknown and not
 * zero.
 */
export const timeForm = (detail: ProjeAyrinti, row?: DestekZaman): ContractForm => ({
  ...under(detail.project, { workplaceId: row?.workplaceId }),
  contract: destekZamanKaydet,
  row,
  title: row ? 'Zaman kaydını düzenle' : 'Zaman kaydı ekle',
  description: 'Yalnız personel kodu tutulur; ad ve kimlik numarası yazılmaz.',
  submitLabel: row ? 'Güncelle' : 'Zaman kaydını kaydet',
  saved: row ? 'Zaman kaydı güncellendi.' : 'Zaman kaydı eklendi.',
  fields: [
    {
      key: 'personRef',
      label: 'Personel kodu',
      kind: 'text',
      required: true,
      absent: 'Personel kodunu yazın.',
    },
    { key: 'roleText', label: 'Görev', kind: 'text' },
    dateField('workDate'),
    { key: 'minutes', label: 'Süre (dakika)', kind: 'integer', required: true },
    {
      key: 'costMinor',
      label: 'Maliyet',
      kind: 'money',
      hint: 'Bilinmiyorsa boş bırakın; yüzde ile tahsis maliyet ister.',
    },
    packageField(detail, row?.workPackageId),
    partyField(detail, row?.partyId),
    { key: 'description', label: 'Açıklama', kind: 'text', wide: true },
  ],
});

/**
 * The amount is signed so that a purchase return can be entered as a negative expense, and it
 * isn't required because an unknown amount is left blank. The kind field spreads the result of the
 * choice helper to add a hint to it.
 */
export const expenseForm = (detail: ProjeAyrinti, row?: DestekGider): ContractForm => ({
  ...under(detail.project),
  contract: destekGiderKaydet,
  row,
  title: row ? 'Gider / varlığı düzenle' : 'Gider / varlık ekle',
  submitLabel: row ? 'Güncelle' : 'Gideri kaydet',
  saved: row ? 'Gider güncellendi.' : 'Gider eklendi.',
  fields: [
    {
      ...choice('kind', 'Tür', EXPENSE_KIND_LABELS),
      hint: 'Hazinece karşılanan işveren primi personel gideri sayılmaz (5510 md. 81).',
    },
    dateField('expenseDate'),
    descriptionField,
    {
      key: 'amountMinor',
      label: 'Tutar',
      kind: 'money',
      signed: true,
      hint: 'KDV hariç; yıllık lisans gibi peşin ödenende yalnız dönemin payı. Alış iadesini eksi yazın. Bilinmiyorsa boş bırakın.',
    },
    { key: 'documentNo', label: 'Belge numarası', kind: 'text' },
    { key: 'category', label: 'Bütçe kalemi', kind: 'text' },
    packageField(detail, row?.workPackageId),
    partyField(detail, row?.partyId),
  ],
});

/**
 * Mirrors the expense form without a category or work package. Only the period's share of a spread
 * invoice belongs here: a yearly subscription of 12.000 gives 1.000 for one month. A sales return
 * is entered as a negative amount.
 */
export const revenueForm = (detail: ProjeAyrinti, row?: DestekGelir): ContractForm => ({
  ...under(detail.project),
  contract: destekGelirKaydet,
  row,
  title: row ? 'Geliri düzenle' : 'Gelir ekle',
  submitLabel: row ? 'Güncelle' : 'Geliri kaydet',
  saved: row ? 'Gelir güncellendi.' : 'Gelir eklendi.',
  fields: [
    choice('kind', 'Tür', REVENUE_KIND_LABELS),
    dateField('revenueDate'),
    descriptionField,
    {
      key: 'amountMinor',
      label: 'Tutar',
      kind: 'money',
      signed: true,
      hint: 'KDV hariç; yıllık abonelik gibi aylara yayılan faturada yalnız dönemin payı. Satış iadesini eksi yazın. Bilinmiyorsa boş bırakın.',
    },
    { key: 'documentNo', label: 'Belge numarası', kind: 'text' },
    partyField(detail, row?.partyId),
  ],
});
