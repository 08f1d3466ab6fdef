/*
 * Turns one overview summary into the Turkish texts of a day: a scope line, a list of concerns and
 * a list of things to do. `dayOf` reads counts, amounts and links that the summary already holds
 * and computes little itself. Most concerns pass through `concern`, which gives an empty list for
 * a zero count, so spreading it adds nothing. The concerns come out in the order in which the code
 * lists them; `onem` is a label and doesn't sort them.
 */
import { D } from '../../money/decimal.ts';
import { formatDate } from '../../text/dates.ts';
import { formatTRY } from '../../text/display.ts';
import type { CardLink } from './card-state.ts';
import type { OverviewSummary } from './cards.ts';

type Onboarding = NonNullable<OverviewSummary['onboarding']>;

/**
 * The keys are the union of the onboarding step ids, so a new id fails type checking until it has
 * a text here. `dayOf` puts the text after "Kurulumu sürdürün: " and adds the full stop, so the
 * entries have none.
 */
export const STEP_ACTIONS: Readonly<Record<Onboarding['steps'][number]['id'], string>> = {
  donem: 'Şirket ve dönem açın',
  veri: 'Mizan yükleyin',
  analiz: 'Analizi çalıştırın',
  defter: 'Defter kayıtlarını girin',
  defter_ozeti: 'Hesap özetini kaydedin',
  parametre: 'Parametreleri gözden geçirin',
  banka_nakit: 'Bakiye girin',
  yedek: 'Yedek alın',
};

interface DayLine {
  metin: string;
  link: CardLink | null;
}

interface DayConcern extends DayLine {
  onem: 'kritik' | 'yuksek' | 'orta';
}

/**
 * Gives a list of one or none, which callers can spread or return from `flatMap`. The text must
 * read on from a number: 3 with "görevin vadesi geçti." becomes "3 görevin vadesi geçti.".
 */
const concern = (
  onem: DayConcern['onem'],
  count: number,
  text: string,
  link: CardLink | null = null,
): DayConcern[] => (count ? [{ onem, metin: `${count} ${text}`, link }] : []);

/** The day in three parts: what is shown, what can't wait, and the first thing to do. */
export function dayOf(ozet: Omit<OverviewSummary, 'backup' | 'fx'>): {
  neOluyor: string;
  dikkat: DayConcern[];
  /**
   * Holds at least one line: the next set-up step or, where there is none, the general advice.
   * Prepared approvals go before it.
   */
  bekliyor: DayLine[];
} {
  const { asOf, companyId, companyCount, analysis, alerts, cash, payments, forecast, covenants } = ozet;
  const { limits, tasks, vergiTakvimi, approvals, onboarding, bugunDikkat, kartGorunur } = ozet;
  const { value: projected } = forecast.forecast.tryEquivalent.projected;
  // Counts bank entries, not limits: one with several full limits adds 1, but a bank listed under
  // two currencies adds 2.
  const fullLimits = limits.currencies
    .flatMap(({ banks }) => banks)
    .filter(({ band, fullLimits }) => band === 'asim' || fullLimits.length > 0).length;
  // The first unfinished step in list order. It is undefined when onboarding is absent, dismissed
  // or complete, and the general advice then takes its place.
  const nextStep = onboarding?.dismissed ? undefined : onboarding?.steps.find(({ done }) => !done);
  const analysed =
    analysis.state === 'kilitli' ? '' : `; ${analysis.analyzedCompanies} tanesinin analizi var`;
  // The cash line is built by hand because it quotes an amount, not a count; a missing or zero
  // projection adds nothing. Companies with 0, 2 and 5 critical ratios give two lines, 5 before 2,
  // as `concern` drops the zero. Their links are kept only when `companyId` is set.
  return {
    neOluyor: companyCount
      ? `${formatDate(asOf)} itibarıyla ${companyCount} şirket kapsamda${analysed}.`
      : 'Henüz şirket yok.',
    dikkat: [
      ...(projected && D(projected).lt(0)
        ? [
            {
              onem: 'kritik',
              metin: `30 gün sonu nakit tahmini ${formatTRY(projected)}.`,
              link: forecast.link,
            } as const,
          ]
        : []),
      ...concern(
        'kritik',
        alerts.counts.sistem + alerts.counts.kritik,
        'sistem bildirimi ya da kritik uyarı açık.',
      ),
      ...concern('kritik', payments.overdueCount, 'ödemenin vadesi geçti.', payments.link),
      ...concern(
        'orta',
        cash.excludedCount,
        'hesabın bakiyesi güncel değil ya da hatalı; serbest nakit ve tahmin eksik.',
        cash.link,
      ),
      ...concern('yuksek', covenants.counts.ihlal, 'kovenant ihlal ediliyor.', covenants.link),
      ...concern('yuksek', fullLimits, 'banka limiti dolu.', limits.link),
      ...concern(
        'yuksek',
        vergiTakvimi.bugunSayisi,
        'vergi yükümlülüğünün son günü bugün.',
        vergiTakvimi.link,
      ),
      ...concern('orta', tasks.overdue, 'görevin vadesi geçti.', tasks.link),
      ...analysis.items
        .filter(({ isClosed }) => !isClosed)
        .map((item) => ({ ...item, critical: item.bands.find(({ band }) => band === 'KRITIK')?.count ?? 0 }))
        .sort((a, b) => b.critical - a.critical)
        .flatMap(({ companyName, critical, link }) =>
          concern('kritik', critical, `oran kritik bantta (${companyName}).`, companyId ? link : null),
        ),
      ...concern(
        'yuksek',
        kartGorunur.bugunDikkat ? bugunDikkat.sayi : 0,
        'kritik ya da yüksek önemde bulgu açık.',
        { path: '/uyum/risk-masasi' },
      ),
    ],
    bekliyor: [
      ...(approvals.prepared
        ? [
            {
              metin: `Onay bekleyen ${approvals.prepared} ödeme talebini sonuçlandırın.`,
              link: approvals.link,
            },
          ]
        : []),
      nextStep
        ? { metin: `Kurulumu sürdürün: ${STEP_ACTIONS[nextStep.id]}.`, link: { path: nextStep.route } }
        : { metin: 'Açık uyarıları ve yaklaşan vadeleri gözden geçirin.', link: null },
    ],
  };
}
