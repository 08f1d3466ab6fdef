// The forms of the R&D staff: the person, what he is, what he works on and his days.
import { labelOptions } from '#kit/form/label-options.ts';
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import {
  type ArgeGorevi,
  type ArgeGunu,
  type ArgePersonelView,
  type ArgeStatusu,
  argeBordroDurumKaydet,
  argeBordroGorevKaydet,
  argeBordroGunKaydet,
  argeBordroPersonelKaydet,
} from '#shared/contracts/tesvik/personel/records.ts';
import {
  ARGE_APPROVAL_LABELS,
  ARGE_EDUCATION_LABELS,
  ARGE_PATHWAY_LABELS,
  ARGE_ROLE_LABELS,
  ARGE_TIME_CATEGORY_LABELS,
  type ArgeTimeCategory,
  isAbsence,
  isProjectWork,
} from '#shared/tesvik/personel/records.ts';
import { withKept } from '../kit/kept-option.ts';
import { YES_NO_LABELS, yesNoToBool } from './texts.ts';

export type PersonRow = ArgePersonelView['people'][number];
/**
 * The choices the forms offer. A whole ArgePersonelView fits this type, so callers can hand over
 * the view as it is.
 */
type Lists = Pick<ArgePersonelView, 'projects' | 'workplaces' | 'employees'>;

/**
 * Makes a select from a label map, whose keys become the stored values. The extra settings are
 * spread last and so can override any of the defaults, options included.
 */
const select = (
  key: string,
  label: string,
  labels: Readonly<Record<string, string>>,
  more: Partial<ContractField> = {},
): ContractField => ({ key, label, kind: 'select', options: labelOptions(labels), ...more });

const NOTE: ContractField = { key: 'note', label: 'Not', kind: 'textarea', wide: true };
/**
 * Spread into the yes/no and education selects, where leaving the choice open is an answer of its
 * own and not the same as no.
 */
const UNKNOWN = { emptyLabel: 'Bilinmiyor' };

/**
 * Shared by the person and the day form, which differ in the hint. The row's own workplace id and
 * name go to withKept beside the current list, so the saved choice is known even when the list
 * lacks it. When adding, row is undefined and there is nothing to keep.
 */
const workplaceField = (
  { workplaces }: Lists,
  row: { workplaceId: string | null; workplaceName: string | null } | undefined,
  hint: string,
): ContractField => ({
  key: 'workplaceId',
  label: 'İşyeri',
  kind: 'select',
  options: withKept(
    workplaces.map(({ id, name }) => ({ value: id, label: name })),
    row?.workplaceId,
    row?.workplaceName,
  ),
  emptyLabel: 'Seçilmemiş',
  hint,
});

/**
 * A project that isn't accepted stays selectable but is marked: code P1 with title Sensör reads
 * "P1 · Sensör (kabul edilmedi)".
 */
export const projectOptions = ({ projects }: Lists) =>
  projects.map(({ id, code, title, accepted }) => ({
    value: id,
    label: `${code} · ${title}${accepted ? '' : ' (kabul edilmedi)'}`,
  }));

/**
 * Serves both adding and editing: without a row the title, button and message speak of a new
 * person. The company comes from the caller, because a new person has no record to take it from.
 */
export const personForm = (lists: Lists, companyId: string, row?: PersonRow): ContractForm => ({
  contract: argeBordroPersonelKaydet,
  row,
  title: row ? 'Personeli düzenle' : 'Personel ekle',
  description: 'Kod, personelin proje zaman kayıtlarını da bağlar; süre kaydı girildikten sonra değişmez.',
  submitLabel: row ? 'Güncelle' : 'Personeli kaydet',
  saved: row ? 'Personel güncellendi.' : 'Personel eklendi.',
  width: 680,
  fixed: () => ({ companyId }),
  // The select works with text while the record takes a boolean, so this one value is pulled out,
  // converted and put back. The other values pass through unchanged.
  shape: ({ informatics, ...values }) => ({ ...values, informatics: yesNoToBool(informatics) }),
  fields: [
    { key: 'personRef', label: 'Personel kodu', kind: 'text', required: true },
    { key: 'displayName', label: 'Adı', kind: 'text' },
    select('pathway', 'Yol', ARGE_PATHWAY_LABELS, { required: true, initial: '4691' }),
    workplaceField(
      lists,
      row,
      'İzin ve tatiller ile işyeri yazılmayan süreler burada sayılır. Araştırmadan ayrılanda değiştirmeyin; kapsam dışı statüsü ekleyin.',
    ),
    { key: 'hireDate', label: 'İşe giriş', kind: 'date' },
    { key: 'exitDate', label: 'İşten çıkış', kind: 'date' },
    {
      key: 'dailyNormalMinutes',
      label: 'Günlük normal çalışma süresi',
      kind: 'integer',
      hint: 'Dakika; 8 saat için 480. Değiştiyse öncekini o günlerin statü kaydına yazın.',
    },
    select('informatics', 'Bilişim personeli mi?', YES_NO_LABELS, {
      ...UNKNOWN,
      hint: 'Bakanlık belirlemesi. Uzaktan çalışma oranı buna göre seçilir.',
    }),
    {
      key: 'informaticsFrom',
      label: 'Bilişim personeli olduğu ilk gün',
      kind: 'date',
      hint: 'İşe girişten beri öyleyse boş bırakın.',
    },
    {
      key: 'sgkEmployeeId',
      label: 'SGK çalışanı',
      kind: 'select',
      options: lists.employees.map(({ id, label }) => ({ value: id, label })),
      emptyLabel: 'Bağlı değil',
      wide: true,
    },
    NOTE,
  ],
});

/**
 * The education levels for which the question about the program area is asked at all.
 */
const WITH_PROGRAM = ['lisans', 'yuksek_lisans'];

/**
 * Adds or edits one dated status of a person. The person's id is renamed on the way in, because
 * the status record refers to him as personnelId.
 */
export const statusForm = (
  { id: personnelId, companyId, personRef }: PersonRow,
  row?: ArgeStatusu,
): ContractForm => ({
  contract: argeBordroDurumKaydet,
  row,
  title: row ? 'Statü kaydını düzenle' : 'Statü kaydı ekle',
  description: 'Ay içinde rol ya da diploma değişirse önceki kaydın bitişini kısaltıp yeni kayıt ekleyin.',
  context: `Personel: ${personRef}`,
  submitLabel: row ? 'Güncelle' : 'Statüyü kaydet',
  saved: row ? 'Statü kaydı güncellendi.' : 'Statü kaydı eklendi.',
  width: 680,
  // Ties the status to the person the form was opened for; no field can move it to another.
  fixed: () => ({ companyId, personnelId }),
  // The same conversion from text to boolean as in personForm, here for the program area answer.
  shape: ({ programAreaOk, ...values }) => ({ ...values, programAreaOk: yesNoToBool(programAreaOk) }),
  fields: [
    { key: 'validFrom', label: 'Başlangıç', kind: 'date', required: true },
    { key: 'validTo', label: 'Bitiş', kind: 'date', hint: 'Sürüyorsa boş bırakın.' },
    select('role', 'Rol', ARGE_ROLE_LABELS, {
      required: true,
      initial: 'arastirmaci',
      hint: 'Kotayı aşan destek personelinden teşvik dışında kalanı kapsam dışı yazın.',
    }),
    { key: 'roleDocRef', label: 'Görevlendirme belgesi', kind: 'text' },
    { key: 'roleDocDate', label: 'Belge tarihi', kind: 'date' },
    {
      key: 'dailyNormalMinutes',
      label: 'Bu dönemdeki günlük çalışma süresi',
      kind: 'integer',
      hint: 'Dakika. Personel kaydındakiyle aynıysa boş bırakın.',
    },
    select('educationLevel', 'Eğitim', ARGE_EDUCATION_LABELS, { ...UNKNOWN, section: 'Diploma' }),
    { key: 'diplomaField', label: 'Diploma alanı', kind: 'text' },
    select('programAreaOk', 'Desteklenecek program alanlarından mı?', YES_NO_LABELS, {
      ...UNKNOWN,
      hint: '5746 kapsamında terkin oranını değiştirir.',
      // String() turns a missing or boolean value into text that isn't in WITH_PROGRAM, so the
      // question stays hidden until a fitting level is chosen.
      visibleWhen: ({ educationLevel }) => WITH_PROGRAM.includes(String(educationLevel)),
    }),
    ...(
      [
        { key: 'programAreaName', label: 'Program alanı', kind: 'text' },
        { key: 'programAreaValidFrom', label: 'Alan kaydının başlangıcı', kind: 'date' },
        { key: 'programAreaValidTo', label: 'Alan kaydının bitişi', kind: 'date' },
      ] as const
    ).map((field) => ({
      ...field,
      // One rule for all three program area fields. It compares with the text 'evet' and not with
      // true, because the open form holds the select's value; shape converts it to a boolean for
      // saving.
      visibleWhen: ({ programAreaOk }: Readonly<Record<string, string | boolean>>) =>
        programAreaOk === 'evet',
    })),
    NOTE,
  ],
});

/**
 * Links a person to a project and a task. companyLabel serves only the context line; the ids that
 * are saved come from the person. The row's own project id and label go to withKept, so an edited
 * assignment can still show its project when the current list no longer has it.
 */
export const assignmentForm = (
  lists: Lists,
  { id: personnelId, companyId, personRef }: PersonRow,
  companyLabel: string,
  row?: ArgeGorevi,
): ContractForm => ({
  contract: argeBordroGorevKaydet,
  row,
  title: row ? 'Proje görevini düzenle' : 'Yeni proje görevi',
  description:
    'Personelin hangi projede hangi görevi yaptığını kaydeder. Süre kaydı eklerken bu projeler seçilir.',
  context: `Şirket: ${companyLabel} · Personel: ${personRef}`,
  submitLabel: 'Görevi kaydet',
  saved: row ? 'Proje görevi güncellendi.' : 'Proje görevi eklendi.',
  // Company and person both come from the same PersonRow, so the two ids can't disagree.
  fixed: () => ({ companyId, personnelId }),
  fields: [
    {
      key: 'projectId',
      label: 'Proje',
      kind: 'select',
      required: true,
      wide: true,
      emptyLabel: '— proje seçin —',
      absent: 'Projeyi seçin.',
      options: withKept(projectOptions(lists), row?.projectId, row?.projectLabel),
    },
    { key: 'task', label: 'Görev', kind: 'text', wide: true },
    { key: 'validFrom', label: 'Başlangıç', kind: 'date' },
    { key: 'validTo', label: 'Bitiş', kind: 'date' },
  ],
});

/**
 * Form values may be text or boolean, and isProjectWork and isAbsence need a known category, so
 * this check comes first in the conditions below. Object.hasOwn accepts only the map's own keys;
 * the in operator would also accept inherited names such as toString.
 */
const isCategory = (value: unknown): value is ArgeTimeCategory =>
  typeof value === 'string' && Object.hasOwn(ARGE_TIME_CATEGORY_LABELS, value);

/**
 * Adds or edits the time of one day. A new record starts with the given date and the person's
 * normal day: 480 fills in "480", null leaves the minutes blank. ownProjects changes only the
 * order of the project list. The comparison gives 1 when b alone is his, -1 when a alone is, and 0
 * otherwise; as the sort is stable, p1, p2, p3 with p2 his own become p2, p1, p3.
 */
export const dayForm = (
  lists: Lists,
  { id: personnelId, companyId, personRef, dailyNormalMinutes }: PersonRow,
  /** The projects of his tasks stand first. */
  ownProjects: readonly string[],
  date: string,
  row?: ArgeGunu,
): ContractForm => ({
  contract: argeBordroGunKaydet,
  row,
  title: row ? 'Süre kaydını düzenle' : 'Süre kaydı ekle',
  description: 'Projede geçen süre, projenin zaman kayıtlarına da yazılır ve desteklere tahsis edilebilir.',
  context: `Personel: ${personRef}`,
  submitLabel: row ? 'Güncelle' : 'Süreyi kaydet',
  saved: row ? 'Süre kaydı güncellendi.' : 'Süre kaydı eklendi.',
  width: 680,
  // The day is tied to the person by these ids; personRef only appears in the context line.
  fixed: () => ({ companyId, personnelId }),
  fields: [
    { key: 'workDate', label: 'Tarih', kind: 'date', required: true, initial: date },
    select('category', 'Süre türü', ARGE_TIME_CATEGORY_LABELS, { required: true, initial: 'merkez_ici' }),
    {
      key: 'minutes',
      label: 'Süre',
      kind: 'integer',
      required: true,
      absent: 'Süreyi dakika olarak yazın.',
      hint: 'Dakika; 8 saat için 480.',
      initial: dailyNormalMinutes === null ? '' : String(dailyNormalMinutes),
    },
    {
      key: 'projectId',
      label: 'Proje',
      kind: 'select',
      emptyLabel: 'Projesiz',
      options: withKept(projectOptions(lists), row?.projectId, row?.projectLabel).sort(
        (a, b) => Number(ownProjects.includes(b.value)) - Number(ownProjects.includes(a.value)),
      ),
      // A project can be named only for categories that count as project work. An unknown or
      // missing category hides the field.
      visibleWhen: ({ category }) => isCategory(category) && isProjectWork(category),
    },
    {
      ...workplaceField(lists, row, 'Boşsa personelin işyeri sayılır.'),
      // Wider than the rule for the project: each known category except an absence has a
      // workplace. The spread adds this condition to a copy, so the person form's field stays
      // always visible.
      visibleWhen: ({ category }) => isCategory(category) && !isAbsence(category),
    },
    select('approvalState', 'Onay', ARGE_APPROVAL_LABELS, {
      emptyLabel: 'Onay aranmıyor',
      section: 'Onay ve belge',
      hint: 'Reddedilen süre kapsam dışı sayılır.',
    }),
    { key: 'approvalRef', label: 'Onay belgesi', kind: 'text' },
    { key: 'approvalDate', label: 'Onay tarihi', kind: 'date' },
    { key: 'evidenceRef', label: 'Dayanak belge', kind: 'text', wide: true },
    NOTE,
  ],
});
