/*
 * Lists the deduction periods of a year, shows the calculation of the selected one and lets the
 * user finalize or reopen it. The selection lives in the URL, and the calculation is fetched
 * separately for that period. Finalizing stores the result as it stands; from then on the stored
 * result is displayed in place of today's, with a notice if the records have changed since. The
 * same list of figures feeds both the cards and the warning about incomplete amounts shown before
 * finalizing.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { MissingParameters, UsedParameters } from '#kit/figures/parameter-uses.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { ConfirmDialog } from '#kit/record/alert-dialog.tsx';
import { RecordSection } from '#kit/record/record-section.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { ArgeHesapView, ArgeSonucu } from '#shared/contracts/tesvik/arge/views.ts';
import { ARGE_IND_PERIOD_KIND_LABELS } from '#shared/tesvik/arge/records.ts';
import { formatDate } from '#shared/text/dates.ts';
import { BILGI_BEKLENIYOR, formatMoney } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { type PeriodRow, periodForm } from './expense-forms.ts';
import type { PartProps } from './expenses-screen.tsx';

const ofPeriod = columnsOf<PeriodRow>();
/**
 * The profit column prefers the commercial balance sheet profit when the period carries tax input
 * and falls back to the directly entered profit. The fallback applies only to null or undefined,
 * so an entered profit of 0 is shown as 0. The last column derives its state from finalizedAt
 * alone; the period's own status, active or archived, is a separate matter.
 */
const COLUMNS = [
  ofPeriod.text('Dönem', ({ periodKind }) => ARGE_IND_PERIOD_KIND_LABELS[periodKind]),
  ofPeriod.date('Başlangıç', ({ periodFrom }) => periodFrom),
  ofPeriod.date('Bitiş', ({ periodTo }) => periodTo),
  ofPeriod.money(
    'Kazanç ya da ticari kâr',
    ({ profitMinor, taxInput }) => taxInput?.ticariBilancoKariMinor ?? profitMinor,
  ),
  ofPeriod.money('Elle girilen devreden', ({ carryInManualMinor }) => carryInManualMinor),
  ofPeriod.status(
    { acik: 'Açık', kesin: 'Kesinleşti' },
    ({ finalizedAt }) => (finalizedAt ? 'kesin' : 'acik'),
    'Hesap',
    { acik: 'info', kesin: 'success' },
  ),
];

const periodName = ({ periodKind, periodFrom, periodTo }: PeriodRow) =>
  `${ARGE_IND_PERIOD_KIND_LABELS[periodKind]} dönem, ${formatDate(periodFrom)} – ${formatDate(periodTo)}`;

/**
 * Opening a row writes its id to the URL and keeps the other filters. A finalized period keeps its
 * edit action but disabled, with a reason telling the user to reopen it first, because its stored
 * result rests on the values it had.
 */
export function Periods({ column, view, query, actions }: PartProps) {
  const [filters, setFilters] = useUrlFilters();
  // Archived periods stay in the table but cannot be selected for calculation.
  const active = view?.periods.filter(({ status }) => status === 'aktif') ?? [];
  // An id in the URL that is unknown or belongs to an archived period falls back to the first
  // active period. With no active period, no calculation is rendered. The key on the id below
  // gives each period a fresh card, so an open confirmation cannot carry over to another period.
  const shown = active.find(({ id }) => id === filters.donem) ?? active[0];
  return (
    <div className="grid grid-cols-1 gap-4">
      <RecordSection
        module="tesvik"
        query={query}
        title="Dönemler"
        storageKey="tesvik.arge-donemler"
        data={view?.periods}
        columns={COLUMNS}
        recordOf={(period) => period}
        add={{ label: 'Dönem ekle', run: () => actions.open(periodForm(column, view?.range)) }}
        empty="İndirim hakkını hesaplamak için yılın dönemini kazancıyla ekleyin."
        onRowOpen={({ id }) => setFilters({ ...filters, donem: id })}
        rowActions={(period) => [
          {
            ...actions.formAction<PeriodRow>('Düzenle', period, () =>
              periodForm(column, view?.range, period),
            ),
            ...(period.finalizedAt && { disabledReason: 'Kesinleşen dönem önce gerekçesiyle açılmalıdır.' }),
          },
          actions.statusAction(period, 'donem', 'Dönem'),
        ]}
      />
      {shown && <Calculation key={shown.id} period={shown} />}
    </div>
  );
}

/**
 * The finalize button waits for the view because its confirmation lists the figures still open. A
 * failed query shows a notice with a retry, and the period name stays visible throughout since it
 * comes from the row.
 */
function Calculation({ period }: { period: PeriodRow }) {
  const { companyId, id: periodId } = period;
  const query = useApiQuery('argeInd.hesap', { companyId, periodId });
  const view = query.data;
  return (
    <Card
      title={periodName(period)}
      description={view?.headline}
      actions={view && <FinalizeButton period={period} view={view} />}
    >
      <QueryErrorNotice error={query.error} what="Dönem hesabı" onRetry={() => void query.refetch()} />
      {query.isLoading && <Skeleton className="h-40" />}
      {view && <Result view={view} />}
    </Card>
  );
}

/**
 * One mutation serves both directions, and finalizedAt decides which one the button offers.
 * Finalizing asks for a plain confirmation, while reopening asks for a reason because it deletes
 * the stored result. Both send the version of the period row they were rendered with, and the
 * button is disabled while a save is pending.
 */
function FinalizeButton({ period, view }: { period: PeriodRow; view: ArgeHesapView }) {
  // Taken from the view itself, not from view.saved, as the confirmation concerns the result about
  // to be stored.
  const open = openFiguresOf(view);
  const save = useApiMutation('argeInd.donemKesinlestir');
  const [asked, setAsked] = useState(false);
  const { id, companyId, version, finalizedAt } = period;
  const reopen = useReasonAction<PeriodRow>({
    title: () => 'Kayıtlı hesap açılsın mı?',
    description: () =>
      'Saklı sonuç silinir ve dönem yeniden düzenlenebilir. Gerekçe sürüm geçmişine ve denetim izine yazılır.',
    confirmLabel: 'Kaydı aç',
    success: 'Dönem yeniden açıldı.',
    // Returns the promise so that the reason dialog can follow the outcome; its success message is
    // configured above. The finalize call below uses mutate with callbacks and raises its own
    // toasts.
    run: (_row, reason) => save.mutateAsync({ companyId, id, version, finalize: false, reason }),
  });
  const finalize = () =>
    save.mutate(
      { companyId, id, version, finalize: true },
      { onSuccess: () => notifySuccess('Dönem kesinleştirildi.'), onError: notifyError },
    );
  return (
    <>
      <ActionButton
        variant={finalizedAt ? 'outline' : 'default'}
        permission="edit"
        module="tesvik"
        disabled={save.isPending}
        onClick={() => (finalizedAt ? reopen.ask(period) : setAsked(true))}
      >
        {finalizedAt ? 'Kaydı aç' : 'Kesinleştir'}
      </ActionButton>
      <ConfirmDialog
        open={asked}
        onOpenChange={setAsked}
        title="Dönem kesinleştirilsin mi?"
        description={
          <>
            Hesap bugünkü sonucuyla saklanır; sonraki dönem devreden tutarı buradan okur.
            {open.length > 0 && (
              <>
                {' '}
                Şu tutarlar tamamlanmadan saklanacak:
                {open.map(
                  eachText((text, key) => (
                    <span key={key} className="block">
                      {text}
                    </span>
                  )),
                )}
              </>
            )}
          </>
        }
        confirmLabel="Kesinleştir"
        onConfirm={finalize}
      />
      {reopen.dialog}
    </>
  );
}

/**
 * Steps, figures and legal values must come from the same result, so all three read from one
 * variable. The attention list is taken from the current view even when a stored result is shown,
 * and repeated texts are dropped through a Set.
 */
function Result({ view }: { view: ArgeHesapView }) {
  const { saved, changedSinceSaved, attention } = view;
  // The stored result wins over a fresh calculation. If the records have changed since, the notice
  // above the figures quotes today's headline, so the user sees both outcomes without the stored
  // figures being altered.
  const result = saved ?? view;
  return (
    <>
      {saved && (
        <Notice tone={changedSinceSaved ? 'warning' : 'info'}>
          {changedSinceSaved
            ? `Bu sonuç ${formatDate(saved.asOf)} tarihinde kesinleşti. Kayıtlar o günden sonra değişti: bugün hesaplansa sonuç farklı olurdu. ${view.headline}`
            : `Bu sonuç ${formatDate(saved.asOf)} tarihinde kesinleşti.`}
        </Notice>
      )}
      {attention.length > 0 && (
        <Notice tone="warning">
          <ul className="grid gap-1">
            {[...new Set(attention)].map(eachText((text, key) => <li key={key}>{text}</li>))}
          </ul>
        </Notice>
      )}
      <Figures {...result} />
      <Ayrinti baslik="Hesap adımları" acik>
        <ol className="grid list-decimal gap-1 pl-5 text-sm">
          {result.steps.map(eachText((step, key) => <li key={key}>{step}</li>))}
        </ol>
      </Ayrinti>
      <LegalValues {...result} />
    </>
  );
}

/**
 * Gives the figures in display order: seven, plus the tax effect when the result has one. The
 * subtitle comparing tax with and without the deduction appears only if the effect has a value.
 * Titles also serve as React keys and as names in openFiguresOf, so they must stay unique.
 */
const figuresOf = ({ deduction, totalUsed, taxEffect }: ArgeSonucu) => [
  { title: 'İndirime esas harcama', value: deduction.base },
  { title: 'Artış için ilave indirim', value: deduction.added },
  { title: 'Dönemin indirim hakkı', value: deduction.entitlement },
  { title: 'Önceki dönemden devreden', value: deduction.carryInRevalued },
  { title: 'İndirim öncesi kazanç', value: deduction.earnings },
  { title: 'Kullanılan indirim', value: totalUsed },
  { title: 'Sonraki döneme devreden', value: deduction.carryOut },
  ...(taxEffect
    ? [
        {
          title: 'Vergi etkisi',
          value: taxEffect.etki,
          subtitle:
            taxEffect.etki.value &&
            `Kurumlar vergisi indirimsiz ${formatMoney(taxEffect.indirimsizVergi.value)}, indirimli ${formatMoney(taxEffect.indirimliVergi.value)}`,
        },
      ]
    : []),
];

const Figures = (result: ArgeSonucu) => (
  <KpiGrid className="grid-cols-4 gap-3">
    {figuresOf(result).map((figure) => (
      <KpiCard key={figure.title} {...figure} />
    ))}
  </KpiGrid>
);

/** What the stored result would lack or not be sure of. */
function openFiguresOf(result: ArgeSonucu): string[] {
  const figures = figuresOf(result);
  // Known but not final figures. Those with a null value are left to the list below, so no figure
  // is reported twice.
  const unsure = figures.flatMap(({ title, value: { value, status } }) =>
    value !== null && status !== 'kesin' ? title : [],
  );
  // Missing figures come first, one text each, with the note in brackets if there is one.
  // Uncertain ones share a single closing text: with two of them it reads "Kesin değil: İndirime
  // esas harcama, Kullanılan indirim". An empty array means nothing is open, and the confirmation
  // then leaves out its warning.
  return [
    ...figures.flatMap(({ title, value: { value, note } }) =>
      value === null ? `${title}: ${BILGI_BEKLENIYOR}${note ? ` (${note})` : ''}` : [],
    ),
    ...(unsure.length ? [`Kesin değil: ${unsure.join(', ')}`] : []),
  ];
}

/**
 * Splits the parameters in two. Status 'yok' puts one in the missing list, while the used list
 * takes those with both a value and a start date. A null basis becomes empty text, and any status
 * other than 'onayli' is shown as 'DOGRULANMALI', so a new status would not pass as approved by
 * default.
 */
const LegalValues = ({ parameters }: ArgeSonucu) => (
  <>
    <MissingParameters
      missing={parameters
        .filter(({ status }) => status === 'yok')
        .map(({ code, label }) => ({ code, note: `${label} defterde yok.` }))}
    />
    <Ayrinti baslik="Yasal değerler">
      <UsedParameters
        used={parameters.flatMap(({ label, value, validFrom, basis, status, ...use }) =>
          value !== null && validFrom !== null
            ? {
                ...use,
                name: label,
                value,
                validFrom,
                basis: basis ?? '',
                officialSource: null,
                status: status === 'onayli' ? ('ONAYLI' as const) : ('DOGRULANMALI' as const),
              }
            : [],
        )}
      />
    </Ayrinti>
  </>
);
