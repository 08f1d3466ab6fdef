import { isNegative } from '#kit/figures/format-figure.ts';
import type { OzetDikkati, OzetGirdisi, OzetOnemi } from '#kit/ozet/ozet-girdisi.ts';
import type { CardLink } from '#shared/ozet/overview/card-state.ts';
import type { OverviewSummary } from '#shared/ozet/overview/cards.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import { hasScreen } from '../app/routes/registry.ts';
import { STEP_ACTIONS } from './onboarding-card.tsx';

/** The day in three lines: what is shown, what can't wait, and the first thing to do. */
export function overviewStrip(ozet: OverviewSummary): OzetGirdisi {
  const {
    asOf,
    companyCount,
    analysis,
    alerts,
    payments,
    forecast,
    covenants,
    limits,
    tasks,
    vergiTakvimi,
    approvals,
    onboarding,
  } = ozet;
  const to = ({ path, search }: CardLink) =>
    hasScreen(path) ? { hedef: { rota: path, ...(search && { arama: search }) } } : {};
  const counted = (onem: OzetOnemi, count: number, text: string, link?: CardLink | null): OzetDikkati[] =>
    count ? [{ onem, metin: `${count} ${text}`, ...(link && to(link)) }] : [];
  const { projected } = forecast.forecast.tryEquivalent;
  const fullLimits = limits.currencies
    .flatMap(({ banks }) => banks)
    .filter(({ band }) => band === 'asim').length;
  const nextStep = onboarding?.dismissed ? undefined : onboarding?.steps.find(({ done }) => !done);
  const analysed =
    analysis.state === 'kilitli' ? '' : `; ${analysis.analyzedCompanies} tanesinin analizi var`;
  return {
    neOluyor: [
      {
        metin: companyCount
          ? `${formatDate(asOf)} itibarıyla ${companyCount} şirket kapsamda${analysed}.`
          : 'Henüz şirket yok.',
      },
    ],
    dikkat: [
      ...(isNegative(projected.value)
        ? [
            {
              onem: 'kritik',
              metin: `30 gün sonu nakit tahmini ${formatTRY(projected.value)}.`,
              ...to(forecast.link),
            } as const,
          ]
        : []),
      ...counted(
        'kritik',
        alerts.counts.sistem + alerts.counts.kritik,
        'sistem bildirimi ya da kritik uyarı açık.',
      ),
      ...counted('kritik', payments.overdueCount, 'ödemenin vadesi geçti.', payments.link),
      ...counted('yuksek', covenants.counts.ihlal, 'kovenant ihlal ediliyor.', covenants.link),
      ...counted('yuksek', fullLimits, 'banka limiti dolu.', limits.link),
      ...counted(
        'yuksek',
        vergiTakvimi.bugunSayisi,
        'vergi yükümlülüğünün son günü bugün.',
        vergiTakvimi.link,
      ),
      ...counted('orta', tasks.overdue, 'görevin vadesi geçti.', tasks.link),
      ...analysis.items.flatMap(({ companyName, bands, link }) =>
        counted(
          'kritik',
          bands.find(({ band }) => band === 'KRITIK')?.count ?? 0,
          `oran kritik bantta (${companyName}).`,
          ozet.companyId ? link : null,
        ),
      ),
    ],
    bekliyor: [
      ...(approvals.prepared
        ? [
            {
              metin: `Onay bekleyen ${approvals.prepared} ödeme talebini sonuçlandırın.`,
              ...to(approvals.link),
            },
          ]
        : []),
      nextStep
        ? { metin: `Kurulumu sürdürün: ${STEP_ACTIONS[nextStep.id]}.`, ...to({ path: nextStep.route }) }
        : { metin: 'Açık uyarıları ve yaklaşan vadeleri gözden geçirin.' },
    ],
  };
}
