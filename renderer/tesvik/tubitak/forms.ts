// The forms of a TÜBİTAK file and of what it holds.
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import { tkdDosyaKaydet } from '#shared/contracts/tesvik/tubitak/files.ts';
import {
  type TkdButceSatiri,
  type TkdDonem,
  type TkdOdeme,
  type TkdTalep,
  type TkdTalepSatiri,
  tkdButceKaydet,
  tkdDonemKaydet,
  tkdOdemeKaydet,
  tkdTalepKaydet,
  tkdTalepSatiriKaydet,
} from '#shared/contracts/tesvik/tubitak/records.ts';
import type { TkdDetay, TkdDosyalarView, TkdKart } from '#shared/contracts/tesvik/tubitak/views.ts';
import { addMonths, monthOf, monthRange } from '#shared/dates/months.ts';
import {
  TKD_ADVISOR_REPORT_STATUS_LABELS,
  TKD_APPLICANT_ROLE_LABELS,
  TKD_CLAIM_STATUS_LABELS,
  TKD_PAYMENT_DIRECTION_LABELS,
  TKD_PAYMENT_KIND_BY_CODE,
  TKD_PAYMENT_STATE_LABELS,
  TKD_REPORT_STATUS_LABELS,
  TKD_REVIEW_OUTCOME_LABELS,
  TKD_STAGE_LABELS,
} from '#shared/tesvik/tubitak/codes.ts';
import { formatMonth } from '#shared/text/dates.ts';
import {
  choice,
  date,
  money,
  optionalChoice,
  type ProgramCards,
  programFields,
  text,
  versionFor,
} from '../dosya/form-fields.ts';

/**
 * Serves both new and existing files: with a row it edits, without one it creates. The detail page
 * passes an empty project list, which is enough there because the row brings its own project.
 */
export function fileForm(
  { availableProjects }: Pick<TkdDosyalarView, 'availableProjects'>,
  cards: ProgramCards,
  companyId: string | undefined,
  row?: TkdKart,
): ContractForm {
  // An existing file keeps its own company, whatever scope the page is in. The scope's company is
  // used for a new file and may be undefined.
  const owner = row?.companyId ?? companyId;
  // The available projects are those without an active file, so the project of the file being
  // edited is put in front by hand. Without it the select would have no option for the stored
  // value. The others are limited to the owner's company.
  const projects = [
    ...(row ? [{ id: row.projectId, code: row.projectCode, title: row.projectTitle }] : []),
    ...availableProjects.filter((project) => project.companyId === owner),
  ];
  return {
    contract: tkdDosyaKaydet,
    row,
    title: row ? 'TÜBİTAK dosyasını düzenle' : 'Yeni TÜBİTAK dosyası',
    description:
      'Ön kayıt, ön onay, başvuru ve imzalı belge tarihleri ayrı ayrı yazılır. Karar yazısındaki oran bütün oranların önüne geçer.',
    submitLabel: 'Dosyayı kaydet',
    saved: 'TÜBİTAK dosyası kaydedildi.',
    width: 760,
    // Computed from the values in the form, so the version follows the programme and submission
    // date as they are typed. For example, a file on a 2024 version whose submission date is
    // changed to 2025-01-01 moves to the version in force that day.
    fixed: ({ programId, submittedOn }) => ({
      companyId: owner,
      versionId: versionFor(programId, cards, row, submittedOn),
    }),
    fields: [
      {
        key: 'projectId',
        label: 'Destek projesi',
        kind: 'select',
        required: true,
        absent: 'Bir proje seçin.',
        options: projects.map(({ id, code, title }) => ({ value: id, label: `${code} · ${title}` })),
        hint: 'Etkin dosyası olmayan projeler listelenir.',
      },
      ...programFields(cards, row),
      choice('stage', 'Aşama', TKD_STAGE_LABELS, 'basvuru'),
      choice('applicantRole', 'Şirketin rolü', TKD_APPLICANT_ROLE_LABELS, 'basvuran'),
      { ...date('preRegisteredOn', 'Ön kayıt tarihi'), section: 'Başvuru' },
      date('entityPreApprovalOn', 'Kuruluş ön onayı tarihi'),
      date('submittedOn', 'Başvurunun gönderildiği gün'),
      date('signedDocsOn', 'İmzalı belgelerin gönderildiği gün'),
      text('submissionRef', 'Başvuru numarası'),
      { ...text('decisionRef', 'Karar yazısı numarası'), section: 'Karar ve sözleşme' },
      date('decisionDate', 'Karar tarihi'),
      {
        key: 'decisionRateText',
        label: 'Karar yazısındaki oran',
        kind: 'percent',
        hint: 'Örn. 60 ya da 36,5.',
      },
      money('decisionCapMinor', 'Karar yazısındaki tavan'),
      text('contractNo', 'Sözleşme numarası'),
      date('contractDate', 'Sözleşme tarihi'),
      { ...date('closedOn', 'Kapanış tarihi'), section: 'Kapanış' },
      date('followUpUntil', 'İzleme yükümlülüğünün sonu'),
    ],
  };
}

/**
 * The part shared by the budget, period, claim and payment forms: the context line naming the
 * project, and the ids that tie the record to its file. It is spread in first, so a form can
 * override either.
 */
const ofFile = ({ companyId, id, projectCode, projectTitle }: TkdKart) => ({
  context: `Proje: ${projectCode} · ${projectTitle}`,
  // These ids come from the file and not from the typed values, so the user can't move a record to
  // another file by editing it.
  fixed: () => ({ companyId, fileId: id }),
});

/**
 * Offers a list when the programme defines expense classes. With no programme, or one whose list
 * is empty, the length is undefined or 0 and the field becomes free text, so a class can still be
 * entered. It is required in both cases.
 */
const expenseClassField = (program: TkdDetay['program']): ContractField => ({
  key: 'expenseClass',
  label: 'Gider sınıfı',
  required: true,
  wide: true,
  absent: 'Gider sınıfını seçin.',
  ...(program?.expenseClasses.length
    ? {
        kind: 'select' as const,
        options: program.expenseClasses.map((name) => ({ value: name, label: name })),
      }
    : { kind: 'text' as const }),
});

/**
 * The revision number starts at 0, which stands for the budget of the application, so a first row
 * needs no change there. Budgeted and board-accepted amounts are separate fields, and neither is
 * derived from the other.
 */
export const budgetForm = ({ file, program }: TkdDetay, row?: TkdButceSatiri): ContractForm => ({
  ...ofFile(file),
  contract: tkdButceKaydet,
  row,
  title: row ? 'Bütçe satırını düzenle' : 'Bütçe satırı',
  description:
    'Revizyon 0 başvurudaki bütçedir; sonraki revizyonlar kurul kararlıdır. Gider sınıfı programdan gelir.',
  submitLabel: 'Satırı kaydet',
  saved: 'Bütçe satırı kaydedildi.',
  fields: [
    {
      key: 'revisionNo',
      label: 'Revizyon numarası',
      kind: 'integer',
      required: true,
      initial: '0',
      absent: 'Revizyon numarası 0 ya da pozitif tam sayı olmalıdır.',
    },
    date('revisionDate', 'Revizyon tarihi'),
    text('revisionRef', 'Kurul karar numarası'),
    expenseClassField(program),
    money('budgetedMinor', 'Bütçelenen tutar'),
    money('boardAcceptedMinor', 'Kurulca kabul edilen tutar'),
  ],
});

/**
 * Holds two reports for one period, the period report and the advisor's, each with its own status,
 * template version, date and reference. A status left empty reads as not started. Submission is
 * recorded by hand after it has happened in the institution's system.
 */
export const periodForm = ({ file }: TkdDetay, row?: TkdDonem): ContractForm => ({
  ...ofFile(file),
  contract: tkdDonemKaydet,
  row,
  title: row ? 'Rapor dönemini düzenle' : 'Yeni rapor dönemi',
  description:
    'Uygulama rapor göndermez. Raporu kurumun sisteminden gönderdikten sonra tarihini ve kayıt numarasını yazın.',
  submitLabel: 'Dönemi kaydet',
  saved: 'Rapor dönemi kaydedildi.',
  width: 680,
  fields: [
    { key: 'periodNo', label: 'Dönem numarası', kind: 'integer', required: true },
    date('startOn', 'Dönem başlangıcı'),
    date('endOn', 'Dönem bitişi'),
    date('reportDueOn', 'Raporun son tarihi'),
    {
      ...optionalChoice('reportStatus', 'Rapor durumu', TKD_REPORT_STATUS_LABELS, 'Başlanmadı'),
      section: 'Dönem raporu',
    },
    text('reportTemplateVersion', 'Şablon sürümü'),
    date('signedOn', 'İmza tarihi'),
    date('submittedOn', 'Gönderim tarihi'),
    text('submissionRef', 'Resmî sistemin kayıt numarası'),
    {
      ...optionalChoice(
        'advisorReportStatus',
        'YMM raporunun durumu',
        TKD_ADVISOR_REPORT_STATUS_LABELS,
        'Başlanmadı',
      ),
      section: 'Mali müşavir raporu',
    },
    text('advisorReportTemplateVersion', 'YMM raporunun şablon sürümü'),
    date('advisorReportDate', 'YMM raporunun tarihi'),
    text('advisorReportRef', 'YMM raporunun numarası'),
  ],
});

/**
 * The entitled amount is typed from the decision letter and never computed here. The period list
 * offers active periods plus the one the claim already has, so editing a claim whose period was
 * archived later keeps its selection. For a new claim the second condition matches nothing.
 */
export const claimForm = ({ file, periods }: TkdDetay, row?: TkdTalep): ContractForm => ({
  ...ofFile(file),
  contract: tkdTalepKaydet,
  row,
  title: row ? 'Destek talebini düzenle' : 'Yeni destek talebi',
  description:
    'Ar-Ge Yardımı İstek Formu karşılığı. Hak edilen tutar yalnız karar yazısından girilir; uygulama hesaplamaz.',
  submitLabel: 'Talebi kaydet',
  saved: 'Destek talebi kaydedildi.',
  fields: [
    { ...text('claimNo', 'Talep numarası'), required: true, absent: 'Talep numarasını yazın.' },
    {
      key: 'periodId',
      label: 'Rapor dönemi',
      kind: 'select',
      emptyLabel: 'Dönem seçilmedi',
      options: periods
        .filter(({ id, status }) => status === 'aktif' || id === row?.periodId)
        .map(({ id, periodNo }) => ({ value: id, label: `Dönem ${periodNo}` })),
    },
    choice('claimStatus', 'Durum', TKD_CLAIM_STATUS_LABELS, 'hazirlaniyor'),
    date('requestedOn', 'Talep tarihi'),
    date('reviewedOn', 'İnceleme tarihi'),
    date('decisionOn', 'Karar tarihi'),
    text('decisionRef', 'Karar yazısı numarası'),
    money('entitledMinor', 'Hak edilen tutar (karar yazısından)'),
  ],
});

/**
 * The lira isn't listed, because leaving the currency empty is what means TL. The foreign currency
 * fields go with one of these codes.
 */
const CURRENCIES = { USD: 'USD', EUR: 'EUR', GBP: 'GBP', CHF: 'CHF', JPY: 'JPY' };
/** Of a claim without a period. */
const RECENT_MONTHS = 36;

/**
 * Builds the month list of an expense line, newest first. It spans the claim's period if there is
 * one, and otherwise the recent months up to the view's date.
 */
function monthOptions({ asOf, periods }: TkdDetay, claim: TkdTalep, chosen: string | null | undefined) {
  // Undefined when the claim has no period or its period isn't in the view; both cases fall
  // through to the defaults below.
  const period = periods.find(({ id }) => id === claim.periodId);
  // A period without an end date also falls back to the view's date, so the range always has a
  // last month.
  const last = monthOf(period?.endOn ?? asOf);
  // Counts back one month less than the limit because the last month is itself part of the range.
  // With the last month 2025-06, 1 − 36 = −35 leads to 2022-07, which makes 36 months in all. The
  // same rule applies to a period that has no start date.
  const first = period?.startOn ? monthOf(period.startOn) : addMonths(last, 1 - RECENT_MONTHS);
  // The month already stored is added even if it lies outside the range, or an edited line would
  // lose it. The set prevents a second entry when it is inside, and one from outside comes last,
  // after the ordered months.
  const months = new Set([...monthRange(first, last).reverse(), ...(chosen ? [chosen] : [])]);
  return [...months].map((value) => ({ value, label: formatMonth(value) }));
}

/**
 * Needs the view as well as the claim: the view supplies the expense classes, the project's
 * expenses and the date for the month list. An amount that isn't known is to be left empty, since
 * empty and zero mean different things. Paid, reviewed, rejected and audited amounts are entered
 * separately, and none is worked out from the others.
 */
export const claimLineForm = (view: TkdDetay, claim: TkdTalep, row?: TkdTalepSatiri): ContractForm => ({
  contract: tkdTalepSatiriKaydet,
  row,
  title: row ? 'Gider satırını düzenle' : 'Yeni gider satırı',
  description: 'Bilinmeyen tutarı boş bırakın: boş, sıfır demek değildir.',
  context: `Talep: ${claim.claimNo}`,
  submitLabel: 'Satırı kaydet',
  saved: 'Gider satırı kaydedildi.',
  width: 760,
  // A line hangs on its claim, so it sends the claim's id where the forms built with ofFile send
  // the file's id. That is also why it sets its own context line.
  fixed: () => ({ companyId: claim.companyId, claimId: claim.id }),
  fields: [
    expenseClassField(view.program),
    {
      key: 'expenseId',
      label: 'Projenin gider kaydı',
      kind: 'select',
      emptyLabel: 'Gider kaydına bağlı değil',
      wide: true,
      hint: 'Bağlanan giderin iki kez istenip istenmediği denetlenir.',
      options: view.expenses.map(({ id, label }) => ({ value: id, label })),
    },
    text('description', 'Açıklama'),
    {
      key: 'expensePeriod',
      label: 'Giderin ayı',
      kind: 'select',
      emptyLabel: 'Seçilmedi',
      options: monthOptions(view, claim, row?.expensePeriod),
    },
    money('amountMinor', 'Gider tutarı'),
    money('paidMinor', 'Ödenen tutar'),
    { ...optionalChoice('currency', 'Para birimi', CURRENCIES, 'TL'), section: 'Dövizli gider' },
    money('fxAmountMinor', 'Döviz tutarı'),
    { key: 'fxRateText', label: 'Kur', kind: 'exchangeRate', hint: 'Örn. 41,2350.' },
    { ...text('invoiceNo', 'Fatura numarası'), section: 'Kanıtlar' },
    text('bankEvidenceRef', 'Banka kaydı'),
    text('payrollRef', 'Bordro'),
    text('timesheetRef', 'Zaman çizelgesi'),
    text('purchaseRef', 'Satın alma kaydı'),
    money('taxSgkEffectMinor', 'Vergi ve SGK etkisi'),
    {
      ...optionalChoice('reviewOutcome', 'İnceleme sonucu', TKD_REVIEW_OUTCOME_LABELS, 'İncelenmedi'),
      section: 'Kurumun incelemesi',
    },
    money('reviewedOkMinor', 'İncelemede kabul edilen'),
    money('rejectedMinor', 'Reddedilen tutar'),
    text('rejectReason', 'Ret gerekçesi'),
    money('auditOkMinor', 'Denetimde kabul edilen'),
  ],
});

/**
 * Reduces the table of payment kinds to code and label pairs for the select. The flatMap skips
 * codes without a kind, which would otherwise fail when their label is read.
 */
const PAYMENT_KIND_LABELS = Object.fromEntries(
  Object.entries(TKD_PAYMENT_KIND_BY_CODE).flatMap(([code, kind]) => (kind ? [[code, kind.label]] : [])),
);

/**
 * The direction may be left empty, in which case the default of the chosen kind applies; the form
 * shows that as the empty choice and doesn't fill in a value. As in the claim form, the list
 * offers active claims and also the one already linked, so an archived claim isn't lost when its
 * payment is edited. The expected and actual dates are separate fields, and neither sets the
 * state.
 */
export const paymentForm = ({ file, claims }: TkdDetay, row?: TkdOdeme): ContractForm => ({
  ...ofFile(file),
  contract: tkdOdemeKaydet,
  row,
  title: row ? 'Ödeme kaydını düzenle' : 'Yeni ödeme kaydı',
  description:
    "Mahsup ve teminat mektubu hesaba para girmediği için 'nakit hareketi yok' yönüyle tutulur ve nakit planına alınmaz.",
  submitLabel: 'Ödemeyi kaydet',
  saved: 'Ödeme kaydedildi.',
  fields: [
    choice('kind', 'Kayıt türü', PAYMENT_KIND_LABELS, 'avans'),
    {
      ...optionalChoice('direction', 'Yön', TKD_PAYMENT_DIRECTION_LABELS, 'Türün varsayılanı'),
      hint: 'Boş bırakırsanız türün varsayılan yönü kullanılır.',
    },
    choice('state', 'Durum', TKD_PAYMENT_STATE_LABELS, 'beklenen'),
    { ...text('label', 'Açıklama'), required: true, wide: true, absent: 'Açıklama yazın.' },
    money('amountMinor', 'Tutar'),
    date('dueOn', 'Beklenen tarih'),
    date('paidOn', 'Ödeme tarihi'),
    {
      key: 'claimId',
      label: 'Bağlı talep',
      kind: 'select',
      emptyLabel: 'Talebe bağlı değil',
      options: claims
        .filter(({ id, status }) => status === 'aktif' || id === row?.claimId)
        .map(({ id, claimNo }) => ({ value: id, label: claimNo })),
    },
    text('reference', 'Referans'),
  ],
});
