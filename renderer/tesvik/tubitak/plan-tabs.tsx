// What was planned with the institution: the budget with its revisions, and the reporting periods.
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { TkdButceSatiri, TkdDonem } from '#shared/contracts/tesvik/tubitak/records.ts';
import { TKD_REPORT_STATUS_LABELS, TKD_SUBMITTED_REPORT_STATUSES } from '#shared/tesvik/tubitak/codes.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { formAction, shownOf } from '../dosya/tab.ts';
import { budgetForm, periodForm } from './forms.ts';
import type { TabProps } from './tab.ts';

/**
 * Fixes the row type once, so the accessors below are checked against TkdButceSatiri.
 */
const ofLine = columnsOf<TkdButceSatiri>();
/**
 * Can stay outside the component because no column depends on the view. The period columns further
 * down can't, since their late check needs view.asOf.
 */
const BUDGET_COLUMNS = [
  ofLine.text('Gider sınıfı', ({ expenseClass }) => expenseClass),
  ofLine.count('Revizyon', ({ revisionNo }) => revisionNo),
  ofLine.date('Revizyon tarihi', ({ revisionDate }) => revisionDate),
  ofLine.text('Kurul kararı', ({ revisionRef }) => revisionRef, { givesWay: true }),
  ofLine.money('Bütçelenen', ({ budgetedMinor }) => budgetedMinor),
  ofLine.money('Kurulca kabul edilen', ({ boardAcceptedMinor }) => boardAcceptedMinor),
];

/**
 * Lists budget lines as they are stored: each revision keeps its own row, and nothing here picks
 * the one in force or adds rows up. Adding is held back by frozen alone; unlike payments, a budget
 * line needs no contract.
 */
export function BudgetTab(tab: TabProps) {
  const { view, query, actions, frozen, includeArchived } = tab;
  return (
    <RecordSection
      module="tesvik"
      query={query}
      title="Bütçe ve revizyonlar"
      storageKey="tesvik.tubitak-butce"
      data={shownOf(view.budget, includeArchived)}
      columns={BUDGET_COLUMNS}
      recordOf={(line) => line}
      add={{ label: 'Bütçe satırı ekle', disabledReason: frozen, run: () => actions.open(budgetForm(view)) }}
      empty="Başvurudaki bütçeyi gider sınıflarıyla girin; revizyonlar ayrı satırdır ve sınıfın son revizyonu geçerlidir."
      rowActions={(line) => [
        formAction(tab, 'Düzenle', line, () => budgetForm(view, line)),
        actions.statusAction(line, 'butce', `${line.expenseClass} bütçesi`),
      ]}
    />
  );
}

/**
 * Keyed by plain string because 'yok' is the key PeriodsTab uses when a period has no report
 * status. The price is that the compiler won't ask for a tone when a report status is added, so
 * this map has to be kept in step with TKD_REPORT_STATUS_LABELS by hand.
 */
const REPORT_TONES: Readonly<Record<string, Tone>> = {
  yok: 'neutral',
  taslak: 'info',
  imza_bekliyor: 'warning',
  imzali: 'info',
  gonderildi: 'success',
  duzeltme_istendi: 'danger',
  kabul_edildi: 'success',
};

/**
 * A null status means no report was begun and counts as not sent. Which statuses count as sent is
 * decided by the shared list, not by the tones above. Both the late mark and the draft action rely
 * on this answer, so a change to that list moves them together.
 */
const isSent = ({ reportStatus }: TkdDonem) =>
  reportStatus !== null && TKD_SUBMITTED_REPORT_STATUSES.includes(reportStatus);

const ofPeriod = columnsOf<TkdDonem>();

/**
 * Lists the reporting periods and lets the user open a draft record for one. The draft goes
 * straight to the API through a mutation, while adding and editing open periodForm.
 */
export function PeriodsTab(tab: TabProps) {
  const { view, query, actions, frozen, includeArchived } = tab;
  const { reasonFor } = usePermission();
  const draft = useApiMutation('tkd.taslakHazirla');
  // In the status column a null reportStatus is turned into 'yok', which then finds its label in
  // the extended label map and its neutral tone in REPORT_TONES. All three places must use the
  // same key.
  const columns = [
    ofPeriod.count('Dönem', ({ periodNo }) => periodNo),
    ofPeriod.date('Başlangıç', ({ startOn }) => startOn),
    ofPeriod.date('Bitiş', ({ endOn }) => endOn),
    ofPeriod.date('Raporun son tarihi', ({ reportDueOn }) => reportDueOn, {
      // A sent report is never late, whatever its due date. One that hasn't been started can be,
      // since isSent is false for null. The due day itself still counts as in time.
      late: (period) => !isSent(period) && period.reportDueOn !== null && period.reportDueOn < view.asOf,
    }),
    ofPeriod.status(
      { ...TKD_REPORT_STATUS_LABELS, yok: 'Başlanmadı' },
      ({ reportStatus }) => reportStatus ?? 'yok',
      'Rapor',
      REPORT_TONES,
    ),
    ofPeriod.date('Taslak', ({ draftGeneratedOn }) => draftGeneratedOn, { givesWay: true }),
    ofPeriod.text('Şablon', ({ reportTemplateVersion }) => reportTemplateVersion, { givesWay: true }),
    ofPeriod.text('Kayıt no', ({ submissionRef }) => submissionRef, { givesWay: true }),
  ];
  // Sends the row's version along with its id, so the request names the state of the record that
  // the user was looking at. Success and failure both end in a toast.
  const prepare = ({ companyId, id, version }: TkdDonem) =>
    draft.mutate(
      { companyId, id, version },
      { onSuccess: () => notifySuccess('Taslak kaydı açıldı.'), onError: notifyError },
    );
  // The draft action shows the first reason that applies: missing edit permission, then a frozen
  // file, then a report already sent. A user without the permission on a frozen file therefore
  // reads about the permission.
  return (
    <RecordSection
      module="tesvik"
      query={query}
      title="Rapor dönemleri"
      storageKey="tesvik.tubitak-donemler"
      data={shownOf(view.periods, includeArchived)}
      columns={columns}
      recordOf={(period) => period}
      add={{ label: 'Dönem ekle', disabledReason: frozen, run: () => actions.open(periodForm(view)) }}
      empty="Sözleşmedeki rapor dönemlerini son tarihleriyle ekleyin."
      rowActions={(period) => [
        formAction(tab, 'Düzenle', period, () => periodForm(view, period)),
        {
          label: 'Rapor taslağı kaydı aç',
          disabledReason:
            reasonFor('edit', 'tesvik') ??
            frozen ??
            (isSent(period) ? 'Bu dönemin raporu kuruma gönderilmiş.' : null),
          onSelect: () => prepare(period),
        },
        actions.statusAction(period, 'donem', `${period.periodNo}. dönem`),
      ]}
    />
  );
}
