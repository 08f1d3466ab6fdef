// The forms of centres, their staff and files, and of the projects that run in them.
import { labelOptions } from '#kit/form/label-options.ts';
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import {
  argeIndMerkezKaydet,
  argeIndMerkezOlayKaydet,
  argeIndMerkezPersonelAl,
  argeIndMerkezPersonelKaydet,
} from '#shared/contracts/tesvik/arge/centers.ts';
import { argeIndProjeBagiKaydet, argeIndSiparisKaydet } from '#shared/contracts/tesvik/arge/projects.ts';
import type { ArgeMerkezlerView } from '#shared/contracts/tesvik/arge/views.ts';
import { LEGAL_ORDER_SHARES } from '#shared/tesvik/arge/order.ts';
import { ARGE_IND_STAFF_PARAMETERS } from '#shared/tesvik/arge/parameters.ts';
import {
  ARGE_IND_ACTIVITY_LABELS,
  ARGE_IND_CENTER_KIND_LABELS,
  ARGE_IND_CENTER_KINDS,
  ARGE_IND_EDUCATION_LABELS,
  ARGE_IND_EVENT_KIND_LABELS,
  ARGE_IND_FILE_PHASE_LABELS,
  ARGE_IND_NOTIFICATION_LABELS,
  ARGE_IND_OUTCOME_LABELS,
  ARGE_IND_PATH_LABELS,
  ARGE_IND_SEPARATION_LABELS,
  ARGE_IND_SIDE_LABELS,
  ARGE_IND_STAFF_ROLE_LABELS,
  ARGE_IND_STAFF_ROLES,
} from '#shared/tesvik/arge/records.ts';
import { withKept } from '../kit/kept-option.ts';

/**
 * The row types are taken from the view, so a form and its table read the same fields. A centre
 * row carries its staff, events and known staff with it. The form that takes over known staff
 * reads that list when it is built, so the names and the count in its texts are those of that
 * moment.
 */
export type CenterRow = ArgeMerkezlerView['centers'][number];
export type ProjectRow = ArgeMerkezlerView['projects'][number];
/**
 * An order names its project only by id and code. The parties to choose from are in the project's
 * row, which is why the order form needs both.
 */
export type OrderRow = ArgeMerkezlerView['orders'][number];

/**
 * Builds a required select out of a label map. Without a fourth argument the first key of the map
 * is preselected, so the order of such a map matters: moving another phase to the front of the
 * file phase labels would change the phase in which a new centre starts. Callers for which the
 * first key is no good default pass their own, such as 'belirsiz' for an answer that is not known
 * yet.
 */
export const choice = (
  key: string,
  label: string,
  labels: Readonly<Record<string, string>>,
  initial = Object.keys(labels)[0],
): ContractField => ({
  key,
  label,
  kind: 'select',
  required: true,
  options: labelOptions(labels),
  initial,
});

/** The workplaces that stand for a centre: the one that it names, and those under its certificate. */
export const placesOf = (
  { companyId, workplaceId, certificateRef }: CenterRow,
  workplaces: ArgeMerkezlerView['workplaces'],
): string[] =>
  workplaces
    .filter(
      (place) =>
        place.id === workplaceId ||
        (place.companyId === companyId && certificateRef && place.documentRef === certificateRef),
    )
    .map(({ id }) => id);

/**
 * Takes any string, because a workplace can be of a kind that no centre has. Such a workplace must
 * not prefill a centre's form.
 */
const isCenterKind = (kind: string) => ARGE_IND_CENTER_KINDS.some((known) => known === kind);

/**
 * The prefix keeps the tick boxes apart from the form's other keys. Ticking, field list and
 * reading back all build their keys here, so they cannot drift apart.
 */
const roleKey = (role: string) => `role_${role}`;
/**
 * Spreads a list of roles over one boolean for each known role, so a role that is not chosen gets
 * an explicit false. If the known roles were a and b, the list ['a'] would give role_a true and
 * role_b false. A role outside the known ones gets no tick box.
 */
const tickedRoles = (chosen: readonly string[]) =>
  Object.fromEntries(ARGE_IND_STAFF_ROLES.map((role) => [roleKey(role), chosen.includes(role)]));

/** A code that a centre already has stays among its choices. */
const staffParameterOptions = (own: string | null | undefined) => [
  ...labelOptions(ARGE_IND_STAFF_PARAMETERS),
  ...(own && !Object.hasOwn(ARGE_IND_STAFF_PARAMETERS, own) ? [{ value: own, label: own }] : []),
];

/**
 * Serves adding and editing; a row makes it an edit. The record keeps the minimum roles as a list
 * while the form shows one tick box per role, so the roles are spread when a row is opened and
 * gathered again in `fixed`. A new role in ARGE_IND_STAFF_ROLES gets its box and its place in the
 * saved list without a change here.
 */
export function centerForm(
  { workplaces, centers }: ArgeMerkezlerView,
  companyId: string | undefined,
  row?: CenterRow,
): ContractForm {
  // An edited centre stays with its own company, even when another one is selected on the page.
  // The owner limits both the workplace used for prefilling and the workplaces offered in the
  // select.
  const owner = row?.companyId ?? companyId;
  // A centre that was entered as a workplace needs no second typing.
  const place = workplaces.find(
    ({ id, companyId: of, kind }) =>
      of === owner &&
      isCenterKind(kind) &&
      !centers.some((center) => placesOf(center, workplaces).includes(id)),
  );
  // A new form is prefilled from the owner's first workplace that has a centre kind and that no
  // centre stands for yet. That is judged by id or by certificate: if a centre of the same company
  // has the certificate 'B-1', a workplace with the document 'B-1' is taken, even when the centre
  // does not name it. An edit gets no prefill, so stored values are not mixed with a workplace's.
  return {
    contract: argeIndMerkezKaydet,
    row: row && { ...row, ...tickedRoles(row.minimumRoles) },
    known:
      !row && place
        ? {
            centerKind: place.kind,
            name: place.name,
            workplaceId: place.id,
            certificateRef: place.documentRef,
            certificateDate: place.documentDate,
          }
        : undefined,
    // Reads the roles as text joined by commas, so 'a,b' ticks two boxes; a list works as well,
    // since String joins it in the same way. A missing value becomes an empty text, which matches
    // no role and clears all boxes.
    changed: ({ minimumRoles }) => tickedRoles(String(minimumRoles ?? '').split(',')),
    title: row ? 'Merkez dosyasını düzenle' : 'Merkez ekle',
    description:
      'Başvurmuş olmak belge almış olmak değildir: aşamayı belge numarası gelmeden "Belgelendi" yapmayın.',
    submitLabel: row ? 'Güncelle' : 'Merkezi kaydet',
    saved: row ? 'Merkez dosyası güncellendi.' : 'Merkez eklendi.',
    width: 760,
    // Works out the values that the fields do not hold in the contract's shape. Only an explicit
    // true counts as ticked, and the roles come out in the order of the known list, not in that of
    // the clicks. The code is trimmed and upper-cased, so ' ab1 ' becomes 'AB1', and an unset code
    // becomes an empty text.
    fixed: (values) => ({
      companyId: owner,
      minimumRoles: ARGE_IND_STAFF_ROLES.filter((role) => values[roleKey(role)] === true),
      staffParamCode: String(values.staffParamCode ?? '')
        .trim()
        .toUpperCase(),
    }),
    fields: [
      choice('centerKind', 'Merkez türü', ARGE_IND_CENTER_KIND_LABELS),
      { key: 'name', label: 'Merkez adı', kind: 'text', required: true, absent: 'Merkez adını yazın.' },
      choice('filePhase', 'Dosya aşaması', ARGE_IND_FILE_PHASE_LABELS),
      {
        key: 'workplaceId',
        label: 'İşyeri',
        kind: 'select',
        emptyLabel: 'Seçilmedi',
        options: withKept(
          workplaces
            .filter((workplace) => workplace.companyId === owner)
            .map(({ id, name }) => ({ value: id, label: name })),
          row?.workplaceId,
          row?.workplaceName,
        ),
      },
      { key: 'applicationDate', label: 'Başvuru tarihi', kind: 'date' },
      { key: 'applicationRef', label: 'Başvuru numarası', kind: 'text' },
      { key: 'certificateRef', label: 'Merkez belge numarası', kind: 'text' },
      { key: 'certificateDate', label: 'Belge tarihi', kind: 'date' },
      choice('physicalSeparation', 'Mekân ayrımı', ARGE_IND_SEPARATION_LABELS, 'belirsiz'),
      choice('functionalSeparation', 'İşlev ayrımı', ARGE_IND_SEPARATION_LABELS, 'belirsiz'),
      { key: 'sectorLabel', label: 'Sektör', kind: 'text', section: 'Asgari personel' },
      {
        key: 'staffParamCode',
        label: 'Asgari personel parametresi',
        kind: 'select',
        emptyLabel: 'Seçilmedi',
        options: staffParameterOptions(row?.staffParamCode),
        hint: 'Sayı bu yasal parametreden okunur.',
      },
      {
        key: 'regulationDate',
        label: 'Mevzuat tarihi',
        kind: 'date',
        hint: 'Parametre bu tarihteki değeriyle okunur.',
      },
      ...ARGE_IND_STAFF_ROLES.map(
        (role): ContractField => ({
          key: roleKey(role),
          label: `Sayılan rol: ${ARGE_IND_STAFF_ROLE_LABELS[role]}`,
          kind: 'check',
        }),
      ),
      {
        key: 'activityReportDueOn',
        label: 'Faaliyet raporu son günü',
        kind: 'date',
        section: 'Raporlar ve denetim',
      },
      { key: 'lastActivityReportOn', label: 'Son faaliyet raporu', kind: 'date' },
      { key: 'lastAuditOn', label: 'Son denetim', kind: 'date' },
      { key: 'renewalDueOn', label: 'Yenileme son günü', kind: 'date' },
      { key: 'suspendedOn', label: 'Askıya alma tarihi', kind: 'date' },
      { key: 'cancelledOn', label: 'İptal tarihi', kind: 'date' },
      { key: 'organizationNote', label: 'Organizasyon notu', kind: 'textarea', wide: true },
    ],
  };
}

/**
 * The common part of the forms for one centre's records. It is spread first, so a form can still
 * replace a key of it.
 */
const ofCenter = ({ id, companyId, name }: CenterRow) => ({
  context: `Merkez: ${name}`,
  // The ids come from the row that opened the form and are no fields, so the user cannot move a
  // record to another centre by editing it.
  fixed: () => ({ companyId, centerId: id }),
});

/**
 * With a row the form edits, without one it adds; the contract is the same and only the texts and
 * starting values differ. The full-time equivalent is left optional on purpose: an empty field
 * means unknown, whereas 0 would be a statement about the person.
 */
export const staffForm = (center: CenterRow, row?: CenterRow['staff'][number]): ContractForm => ({
  ...ofCenter(center),
  contract: argeIndMerkezPersonelKaydet,
  row,
  title: row ? 'Merkez personelini düzenle' : 'Merkez personeli ekle',
  description:
    'Yalnız personel kodu tutulur; kimlik, adres ve banka bilgisi yazılmaz. Tam zaman eşdeğeri bilinmiyorsa boş bırakın (sıfır değildir).',
  submitLabel: row ? 'Güncelle' : 'Personeli kaydet',
  saved: row ? 'Personel güncellendi.' : 'Personel eklendi.',
  fields: [
    { key: 'personRef', label: 'Personel kodu', kind: 'text', required: true },
    choice('staffRole', 'Rol', ARGE_IND_STAFF_ROLE_LABELS, 'arastirmaci'),
    choice('education', 'Eğitim düzeyi', ARGE_IND_EDUCATION_LABELS, 'belirsiz'),
    {
      key: 'fte',
      label: 'Tam zaman eşdeğer (0 – 1)',
      kind: 'number',
      hint: 'Örn. 1 ya da 0,5. Bilinmiyorsa boş bırakın.',
    },
    { key: 'validFrom', label: 'Görev başlangıcı', kind: 'date' },
    { key: 'validTo', label: 'Görev bitişi', kind: 'date' },
  ],
});

/** Takes over the people whom the research staff's list holds. */
export const knownStaffForm = (center: CenterRow): ContractForm => ({
  ...ofCenter(center),
  contract: argeIndMerkezPersonelAl,
  title: 'Ar-Ge personelinden al',
  description: `Merkeze eklenecek personel: ${center.knownStaff.map(({ personRef }) => personRef).join(', ')}. Rol ve eğitim düzeyi Ar-Ge personeli kayıtlarından gelir.`,
  submitLabel: 'Merkeze ekle',
  saved: `${center.knownStaff.length} kişi merkeze eklendi.`,
  fields: [
    {
      key: 'fte',
      label: 'Tam zaman eşdeğer (0 – 1)',
      kind: 'number',
      hint: 'Hepsine yazılır; kısmi çalışanları sonra satırından düzeltin. Bilinmiyorsa boş bırakın.',
    },
  ],
});

/**
 * A new entry starts as completed, so the user has to clear the box for a step that is still
 * running. Date and summary are required, while a due date and a reference exist only for some
 * entries. The kind starts at the activity report instead of the first key of the map.
 */
export const eventForm = (center: CenterRow, row?: CenterRow['events'][number]): ContractForm => ({
  ...ofCenter(center),
  contract: argeIndMerkezOlayKaydet,
  row,
  title: row ? 'Dosya kaydını düzenle' : 'Dosyaya kayıt ekle',
  description:
    'Başvuru, organizasyon değişikliği, faaliyet raporu, denetim, eksiklik giderme, askı, iptal ve yenileme adımları dosya geçmişine yazılır.',
  submitLabel: row ? 'Güncelle' : 'Kaydı ekle',
  saved: row ? 'Dosya kaydı güncellendi.' : 'Dosya kaydı eklendi.',
  fields: [
    choice('eventKind', 'Kayıt türü', ARGE_IND_EVENT_KIND_LABELS, 'faaliyet_raporu'),
    { key: 'eventDate', label: 'Tarih', kind: 'date', required: true },
    { key: 'dueDate', label: 'Son tarih (varsa)', kind: 'date' },
    { key: 'reference', label: 'Evrak / referans', kind: 'text' },
    { key: 'summary', label: 'Özet', kind: 'textarea', required: true, wide: true },
    {
      key: 'completed',
      label: 'Tamamlandı',
      kind: 'check',
      initial: true,
      hint: 'Eksiklik giderme ya da denetim sürüyorsa işareti kaldırın.',
    },
  ],
});

/**
 * An archived link is not edited: unless its status is 'aktif' the row is null, and the form
 * starts from the initial values as if there were no link. The centres on offer are the active
 * ones of the project's own company. The centre may stay empty, because the path of a supported
 * project goes without one.
 */
export const linkForm = ({ centers }: ArgeMerkezlerView, project: ProjectRow): ContractForm => ({
  contract: argeIndProjeBagiKaydet,
  row: project.link?.status === 'aktif' ? project.link : null,
  title: 'Yararlanıcı yolunu belirle',
  description:
    "Merkez belgeniz yoksa 'Uygun destekli proje' yolunu seçin: şirket bu yüzden kapsam dışı sayılmaz. Faaliyet türü, giderlerin hangi indirim koluna gireceğini belirler.",
  context: `Proje: ${project.code} · ${project.title}`,
  submitLabel: 'Yolu kaydet',
  saved: 'Yararlanıcı yolu kaydedildi.',
  width: 680,
  // The project is given by the table row and not by a field, so saving concerns the project named
  // in the context line.
  fixed: () => ({ companyId: project.companyId, projectId: project.projectId }),
  fields: [
    choice('beneficiaryPath', 'Yararlanıcı yolu', ARGE_IND_PATH_LABELS, 'destekli_proje'),
    {
      key: 'centerId',
      label: 'Bağlı merkez',
      kind: 'select',
      emptyLabel: '— merkezsiz —',
      hint: 'Ar-Ge ve tasarım merkezi yollarında zorunludur.',
      options: centers
        .filter(({ companyId, status }) => companyId === project.companyId && status === 'aktif')
        .map(({ id, name, centerKind }) => ({
          value: id,
          label: `${name} (${ARGE_IND_CENTER_KIND_LABELS[centerKind]})`,
        })),
    },
    choice('activityKind', 'Faaliyet türü', ARGE_IND_ACTIVITY_LABELS, 'arge'),
    choice('outcome', 'Proje sonucu', ARGE_IND_OUTCOME_LABELS, 'devam'),
    { key: 'outcomeDate', label: 'Sonuç tarihi', kind: 'date', hint: 'Başarısız proje için zorunludur.' },
    { key: 'orderBased', label: 'Siparişe dayalı Ar-Ge / tasarım', kind: 'check' },
    { key: 'transferredOn', label: 'Proje devri tarihi', kind: 'date' },
    { key: 'transferNote', label: 'Devir (kimden kime)', kind: 'text' },
  ],
});

/**
 * The project supplies the parties, the context line and the ids, while an order row only brings
 * the values to edit. An order can therefore be edited only with its project at hand, and the
 * caller has to look that up first.
 */
export function orderForm(project: ProjectRow, row?: OrderRow): ContractForm {
  // Offers the same list for both sides, taken from the project's own parties. A party that is
  // missing here has to be added to the project first; until then the field can stay empty.
  const party = (key: string, label: string): ContractField => ({
    key,
    label,
    kind: 'select',
    emptyLabel: 'Seçilmedi',
    options: project.parties.map(({ id, name }) => ({ value: id, label: name })),
  });
  // Neither required nor prefilled, so that a share nobody has entered stays recognisable as
  // missing. The legal shares appear only as a hint and are not put in as a value.
  const share = (key: string, label: string): ContractField => ({
    key,
    label,
    kind: 'share',
    hint: LEGAL_ORDER_SHARES,
  });
  // Each share is a field of its own: entering 60 for the orderer does not put 40 in for the
  // performer. Both places and the notification start at 'belirsiz', so an untouched select is not
  // saved as a definite answer.
  return {
    contract: argeIndSiparisKaydet,
    row,
    title: row ? 'Sipariş sözleşmesini düzenle' : 'Sipariş sözleşmesi ekle',
    description:
      'İndirim payları sözleşmeden ya da mevzuattan yazılır; yazılmayan pay varsayılmaz, projenin giderleri pay yazılana kadar tabana girmez.',
    context: `Proje: ${project.code} · ${project.title}`,
    submitLabel: row ? 'Güncelle' : 'Siparişi kaydet',
    saved: 'Sipariş sözleşmesi kaydedildi.',
    width: 680,
    fixed: () => ({ companyId: project.companyId, projectId: project.projectId }),
    fields: [
      party('ordererPartyId', 'Sipariş veren'),
      party('performerPartyId', 'Siparişi yapan'),
      choice('ordererSide', 'Sipariş verenin yeri', ARGE_IND_SIDE_LABELS, 'belirsiz'),
      choice('performerSide', 'Yapanın yeri', ARGE_IND_SIDE_LABELS, 'belirsiz'),
      share('ordererSharePercent', 'Sipariş verenin payı (%)'),
      share('performerSharePercent', 'Yapanın payı (%)'),
      {
        key: 'shareBasis',
        label: 'Payların dayanağı',
        kind: 'text',
        wide: true,
        hint: 'Örneğin 5746 sayılı Kanun md. 3/9 ya da sözleşme maddesi.',
      },
      { key: 'contractRef', label: 'Sözleşme numarası', kind: 'text' },
      { key: 'contractDate', label: 'Sözleşme tarihi', kind: 'date' },
      choice('notification', 'Bildirim', ARGE_IND_NOTIFICATION_LABELS, 'belirsiz'),
      { key: 'notificationDate', label: 'Bildirim tarihi', kind: 'date' },
      { key: 'notificationRef', label: 'Bildirim numarası', kind: 'text' },
    ],
  };
}
