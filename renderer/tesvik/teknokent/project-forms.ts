/*
 * Describes the forms for a project's zone registration, its lifecycle events, its approved
 * activities and its intellectual property rights. Each function only builds a description: the
 * contract to call, the texts, the fields, and in `fixed` the identifiers that the user does not
 * type. Where a form can also edit, passing the existing row switches the title and button and
 * hands that row to the form. The registration form does not offer the stage, because a stage
 * changes through events. Nothing is saved or calculated here; that happens behind the contracts.
 */
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import { notifySuccess } from '#kit/messages/toasts.ts';
import {
  teknokentFaaliyetKaydet,
  teknokentFikriHakKaydet,
  teknokentKabulKaydet,
  teknokentOlayEkle,
} from '#shared/contracts/tesvik/teknokent/projects.ts';
import type { TeknokentProjelerView } from '#shared/contracts/tesvik/teknokent/views.ts';
import {
  TGB_ACTIVITY_LABELS,
  TGB_EVENT_LABELS,
  TGB_IP_STATUS_LABELS,
  TGB_IP_TYPE_LABELS,
  TGB_REFEREE_LABELS,
} from '#shared/tesvik/teknokent/records.ts';
import { choice } from '../arge/center-forms.ts';
import { withKept } from '../kit/kept-option.ts';

/**
 * The row types are taken from the contract's view, so a change in the contract shows up as a type
 * error in the forms and tables that use them.
 */
export type ProjectRow = TeknokentProjelerView['projects'][number];
export type ActivityRow = ProjectRow['activities'][number];
export type IpRow = ProjectRow['ipRights'][number];

/** Of a text as it was typed. */
export const isBlank = (typed: string | boolean | undefined) => !String(typed ?? '').trim();

/**
 * Asks only for the code and title, so that it also fits a support project that has no
 * registration yet. Code 'P1' with title 'Sensör' gives 'P1 · Sensör'.
 */
const contextOf = ({ code, title }: Pick<ProjectRow, 'code' | 'title'>) => `${code} · ${title}`;

/** Of a registered project, or of one that is about to be registered. */
export function registrationForm(
  { unregistered, workplaces }: TeknokentProjelerView,
  companyId: string | undefined,
  project?: ProjectRow,
): ContractForm {
  // Undefined means a new registration. That one choice decides the texts, whether `projectId` is
  // sent as a fixed value, and whether the project select is among the fields. A saved
  // registration can't be moved to another project from this form.
  const row = project?.registration;
  // The registration's own company comes before the one selected on the page. With company A
  // selected and a row of company B, the form saves for B and lists the workplaces of B. For a new
  // registration the selected company also narrows the projects on offer.
  const owner = row?.companyId ?? companyId;
  return {
    contract: teknokentKabulKaydet,
    row,
    title: row ? 'TGB kaydını düzenle' : 'TGB kaydı aç',
    description:
      'Projenin yürütüldüğü bölge ve tarihleri. Başvuru, kabul, uzatma ve çıkış tarihleri buradan değil, olaylarla yazılır.',
    context: project && contextOf(project),
    submitLabel: row ? 'Güncelle' : 'Kaydı aç',
    saved: row ? 'TGB kaydı güncellendi.' : 'TGB kaydı açıldı.',
    width: 680,
    // A new registration gets its `projectId` from the select, so only the company is fixed. When
    // editing, that select is absent and the id has to come from here. Spreading an undefined
    // `row` adds nothing.
    fixed: () => ({ companyId: owner, ...(row && { projectId: row.projectId }) }),
    fields: [
      ...(row
        ? []
        : [
            {
              key: 'projectId',
              label: 'Destek projesi',
              kind: 'select',
              required: true,
              wide: true,
              emptyLabel: '— proje seçin —',
              absent: 'Projeyi seçin.',
              options: unregistered
                .filter((one) => one.companyId === owner)
                .map((one) => ({ value: one.id, label: contextOf(one) })),
            } satisfies ContractField,
          ]),
      {
        key: 'zoneName',
        label: 'Teknoloji geliştirme bölgesi',
        kind: 'text',
        required: true,
        absent: 'Bölgenin adını yazın.',
        hint: 'Bölge raporları bu adla eşleşir.',
      },
      {
        key: 'managerCompany',
        label: 'Yönetici şirket',
        kind: 'text',
        required: true,
        absent: 'Yönetici şirketin adını yazın.',
      },
      { key: 'managerRef', label: 'Yönetici şirketteki dosya no', kind: 'text' },
      { key: 'applicationRef', label: 'Başvuru no', kind: 'text' },
      { key: 'startDate', label: 'Proje başlangıcı', kind: 'date' },
      { key: 'plannedEndDate', label: 'Planlanan bitiş', kind: 'date' },
      {
        key: 'workplaceId',
        label: 'İşyeri / şube',
        kind: 'select',
        emptyLabel: 'Seçilmedi',
        options: withKept(
          workplaces
            .filter((workplace) => workplace.companyId === owner)
            .map(({ id, name }) => ({ value: id, label: name })),
          row?.workplaceId,
          project?.workplaceName,
        ),
      },
    ],
  };
}

/**
 * Takes no existing event, so it can only add one.
 */
export function eventForm(project: ProjectRow): ContractForm {
  // The `id` here is the registration's. The stage only picks the kind the form opens with:
  // 'taslak' starts at 'basvuru', every other stage at 'hakem_sonucu'. The user can still choose
  // another kind.
  const { companyId, id, version, stage } = project.registration;
  return {
    contract: teknokentOlayEkle,
    // Holds the rules that depend on the chosen kind, which a plain `required` can't express. Each
    // entry ends as false or as the message for that field. For kind 'kabul' a `ref` of two spaces
    // counts as blank and gives the message, while 'A-1' gives false; for kind 'basvuru' the
    // reference may stay empty.
    check: ({ kind, ref, note }) => ({
      ref:
        kind === 'kabul' &&
        isBlank(ref) &&
        'Kabul için onay numarası zorunludur; başvuru yapılmış olması kabul anlamına gelmez.',
      note: kind === 'iptal' && isBlank(note) && 'İptal gerekçesini yazın.',
    }),
    title: 'Yaşam döngüsü olayı ekle',
    description:
      'Aşama yalnız olaylarla değişir. Başvuru yapılmış olması kabul edilmiş olması anlamına gelmez: kabul için onay numarası zorunludur.',
    context: contextOf(project),
    submitLabel: 'Olayı kaydet',
    saved: 'Olay kaydedildi.',
    // An event is tied to the registration by its id, whereas activities and rights go by
    // `projectId`. The version is taken from the row the form was built for, so it does not follow
    // later changes while the form is open.
    fixed: () => ({ companyId, registrationId: id, version }),
    // The answer is parsed with the contract's output schema before its warnings are read. Every
    // warning gets a message of its own, and an empty list adds none.
    onSaved(answer) {
      for (const warning of teknokentOlayEkle.output.parse(answer).warnings) notifySuccess(warning);
    },
    fields: [
      choice('kind', 'Olay', TGB_EVENT_LABELS, stage === 'taslak' ? 'basvuru' : 'hakem_sonucu'),
      {
        key: 'eventDate',
        label: 'Olay tarihi',
        kind: 'date',
        required: true,
        absent: 'Olay tarihini seçin.',
      },
      {
        key: 'ref',
        label: 'Belge / onay numarası',
        kind: 'text',
        hint: 'Kabul için zorunludur; uzatma, çıkış ve kapsam değişikliğinde ilgili yazı numarasını yazın.',
      },
      {
        ...choice('refereeResult', 'Hakem / değerlendirme sonucu', TGB_REFEREE_LABELS, 'olumlu'),
        // The condition is spread onto what `choice` returns. The field is hidden at first for a
        // 'taslak' registration, which opens at 'basvuru', and visible at first for the other
        // stages.
        visibleWhen: ({ kind }) => kind === 'hakem_sonucu',
      },
      {
        key: 'newEndDate',
        label: 'Yeni bitiş tarihi',
        kind: 'date',
        required: true,
        absent: 'Yeni bitiş tarihini seçin.',
        // Only an extension has a new end date. The field is also marked required, so the other
        // kinds can be saved only as long as the form passes over hidden fields.
        visibleWhen: ({ kind }) => kind === 'uzatma',
      },
      {
        key: 'note',
        label: 'Açıklama',
        kind: 'textarea',
        wide: true,
        hint: 'İptal ve kapsam değişikliğinde zorunludur.',
      },
    ],
  };
}

/**
 * The part that the activity and right forms have in common. Both belong to the project, so
 * `projectId` is sent and not the registration's own id. The id of an edited item is not here
 * either; the form gets that item through `row`.
 */
const ofProject = (project: ProjectRow) => ({
  context: contextOf(project),
  fixed: () => ({
    companyId: project.registration.companyId,
    projectId: project.registration.projectId,
  }),
});

/**
 * Only the name is marked required. The approval date and both ends of the validity may stay
 * empty, so code that reads an activity must expect an open period.
 */
export const activityForm = (project: ProjectRow, row?: ActivityRow): ContractForm => ({
  ...ofProject(project),
  contract: teknokentFaaliyetKaydet,
  row,
  title: row ? 'Onaylı faaliyeti düzenle' : 'Onaylı faaliyet / ürün ekle',
  description:
    'Kabul belgesinde yer alan ürün ya da faaliyet. Gelir kapsam değerlendirmesinde gelir buna bağlanır.',
  submitLabel: row ? 'Güncelle' : 'Kaydet',
  saved: 'Onaylı faaliyet kaydedildi.',
  fields: [
    { key: 'name', label: 'Ad', kind: 'text', required: true, wide: true, absent: 'Adı yazın.' },
    choice('kind', 'Tür', TGB_ACTIVITY_LABELS, 'urun'),
    {
      key: 'basisRef',
      label: 'Dayanak (belge, madde)',
      kind: 'text',
      hint: 'Kabul belgesinde ya da proje formunda nerede yazdığını belirtin.',
    },
    { key: 'approvedOn', label: 'Onay tarihi', kind: 'date' },
    { key: 'validFrom', label: 'Geçerlilik başlangıcı', kind: 'date' },
    { key: 'validTo', label: 'Geçerlilik bitişi', kind: 'date' },
  ],
});

/**
 * The ratio can be given in two ways: typed from the document, or left empty with the two amounts
 * filled in. A qualified expense of 85.000 out of a total of 100.000 stands for the same ratio as
 * typing 0,85. The form only collects these values and marks none of them required, so a right can
 * be entered before its ratio is known; the rights table then shows 'Eksik'. The check for needing
 * a ratio starts ticked, so a right without that limit has to be unticked by hand.
 */
export const ipForm = (project: ProjectRow, row?: IpRow): ContractForm => ({
  ...ofProject(project),
  contract: teknokentFikriHakKaydet,
  row,
  title: row ? 'Fikrî hakkı düzenle' : 'Fikrî hak ekle',
  description:
    'Hakkın geliri, nitelikli harcamanın toplam harcamaya oranı kadar istisnaya girer. Oranı belgeden yazın ya da iki tutarı girin.',
  submitLabel: row ? 'Güncelle' : 'Kaydet',
  saved: 'Fikrî hak kaydedildi.',
  width: 720,
  fields: [
    {
      key: 'title',
      label: 'Hakkın adı',
      kind: 'text',
      required: true,
      wide: true,
      absent: 'Hakkın adını yazın.',
    },
    choice('rightType', 'Hakkın türü', TGB_IP_TYPE_LABELS, 'patent'),
    choice('ipStatus', 'Durum', TGB_IP_STATUS_LABELS, 'basvurulmadi'),
    { key: 'applicationDate', label: 'Başvuru tarihi', kind: 'date' },
    { key: 'applicationNo', label: 'Başvuru no', kind: 'text' },
    { key: 'registrationDate', label: 'Tescil tarihi', kind: 'date' },
    { key: 'registrationNo', label: 'Tescil no', kind: 'text' },
    { key: 'notificationDate', label: 'İdareye bildirim tarihi', kind: 'date' },
    { key: 'notificationRef', label: 'Bildirim no', kind: 'text' },
    { key: 'periodFrom', label: 'Gelirin izlendiği dönem, başlangıç', kind: 'date' },
    { key: 'periodTo', label: 'Gelirin izlendiği dönem, bitiş', kind: 'date' },
    {
      key: 'ratioRequired',
      label: 'Gelir nitelikli harcama oranıyla sınırlı',
      kind: 'check',
      initial: true,
      wide: true,
      section: 'Nitelikli harcama',
    },
    {
      key: 'ratioText',
      label: 'Belgedeki oran (0 – 1)',
      kind: 'number',
      hint: 'Örn. 0,85. Boşsa aşağıdaki tutarlardan hesaplanır.',
    },
    { key: 'qualifiedExpenseMinor', label: 'Nitelikli harcama', kind: 'money' },
    { key: 'totalExpenseMinor', label: 'Toplam harcama', kind: 'money' },
    { key: 'basisRef', label: 'Dayanak belge', kind: 'text' },
  ],
});
