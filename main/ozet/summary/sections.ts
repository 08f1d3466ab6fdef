/*
 * Gathers what the other domains know of a run's company, and wraps each answer as a section with
 * a state. Readers return data, a sentence or a generator of steps; readSection checks the user's
 * access first, runs the reader, and maps the outcome to 'kilitli', 'bekliyor', 'var' or 'hata'. A
 * reader that throws therefore costs its own section and not the summary. The yields between
 * readers are the points where the caller may pause.
 */
import type { ModuleId } from '#shared/access/modules.ts';
import { sectionAccess } from '#shared/access/section-access.ts';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { Steps } from '#shared/data/steps.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { figure } from '#shared/money/figure.ts';
import type { SummaryScreenKey } from '#shared/ozet/screens.ts';
import type { SectionData, SummarySection, SummarySections } from '#shared/ozet/summary/input.ts';
import { heardAlerts } from '../../bildirim/heard-alerts.ts';
import { riskChainOf } from '../../denetim/risk-zinciri/compute.ts';
import { readCrossCheck } from '../../kaynak/capraz/overview.ts';
import type { ExtendedRun } from '../../oran/advanced/debt-service.ts';
import { readStress } from '../../oran/stres/service.ts';
import type { HandlerContext } from '../../router/context.ts';
import { noteNeed } from '../../users/noted-needs.ts';
import { readIncentives } from './incentive-section.ts';
import { readCash, readCovenants, readLimits } from './money-sections.ts';
import { readCompliance, readTaxRisk } from './tax-sections.ts';

/**
 * Data must be an object type in practice, because a string is taken as the reason for having
 * nothing to tell.
 */
interface SectionReader<Data> {
  /** Its data is read only for a user who has this module. */
  module: ModuleId | null;
  /** Where its records are kept. */
  where: SummaryScreenKey;
  /** A sentence says why there is nothing to tell. */
  read(ctx: HandlerContext, run: AnalysisRunSummary): Data | string | Steps<Data | string>;
}

/** What other domains tell of the run's company: one entry for each. */
export function* readSections(ctx: HandlerContext, loaded: ExtendedRun): Steps<SummarySections> {
  // Binds the context and the run's summary, so an entry below states only its module, its screen
  // and its reader.
  const section = <Data extends object>(reader: SectionReader<Data>) =>
    readSection(ctx, loaded.context.summary, reader);
  const cash = yield* section({ module: 'nakit', where: 'gunluk-finans', read: readCash });
  yield;
  // This reader and the risk chain need the whole loaded run, so they close over it and ignore the
  // arguments that readSection passes.
  const stress = yield* section({ module: 'analiz', where: 'stres', read: () => readStress(loaded) });
  yield;
  const riskChain = yield* section({ module: 'analiz', where: 'risk', read: () => riskChainOf(ctx, loaded) });
  yield;
  const compliance = yield* section({ module: 'uyum', where: 'uyum', read: readCompliance });
  const taxRisk = yield* section({ module: 'uyum', where: 'vergi', read: readTaxRisk });
  yield;
  const crossCheck = yield* section({ module: 'analiz', where: 'capraz', read: readCrossCheck });
  yield;
  // The properties are evaluated from top to bottom, so the remaining readers run in this order.
  // There is no pause between them except those that a reader yields itself.
  return {
    cash,
    stress,
    riskChain,
    compliance,
    taxRisk,
    crossCheck,
    limits: yield* section({ module: 'banka', where: 'limit', read: readLimits }),
    covenants: yield* section({ module: 'banka', where: 'kovenant', read: readCovenants }),
    incentives: yield* section({ module: 'tesvik', where: 'tesvik-belge', read: readIncentives }),
    alerts: yield* section({ module: null, where: 'bildirim', read: readAlerts }),
  };
}

/**
 * A generator is known by its next member. The typeof test has to come first, since the in
 * operator throws on a string; data with a field called next would be mistaken for steps.
 */
const isSteps = <Data>(answer: Data | Steps<Data>): answer is Steps<Data> =>
  typeof answer === 'object' && answer !== null && 'next' in answer;

function* readSection<Data extends object>(
  ctx: HandlerContext,
  run: AnalysisRunSummary,
  { module, where, read }: SectionReader<Data>,
): Steps<SummarySection<Data>> {
  // With module null the expression is null and the section is open to everyone; otherwise a
  // reason from sectionAccess locks it.
  const closed = module && sectionAccess(ctx.user, module).reason;
  // Returns before read is called, so a locked section touches no records, and where is null
  // because the user has no screen to be sent to.
  if (closed) return { state: 'kilitli', reason: closed, where: null };
  try {
    const answer = read(ctx, run);
    // Delegated inside the try, so a failure in a later step is caught just like one in the first
    // call.
    const data = isSteps(answer) ? yield* answer : answer;
    if (typeof data === 'string') return { state: 'bekliyor', reason: data, where };
    // Reached only once data came back: a locked, waiting or failed section notes no need.
    if (module) noteNeed(module);
    return { state: 'var', data };
  } catch (failure) {
    // The rest of the summary holds without this section, which is named as a gap.
    const reason = kullaniciIletisi(failure, 'Bu bölüm okunamadı; ayrıntı günlük dosyasına yazıldı.', {
      gunluk: (line) => ctx.logger.error(line),
      baglam: 'Genel Özet',
    });
    return { state: 'hata', reason, where };
  }
}

/**
 * Has no sentence for an empty list, since no alerts is an answer too: the total is then 0. Alerts
 * of another severity count in the total alone, so critical and warning need not add up to it.
 */
function readAlerts(ctx: HandlerContext, { companyId }: AnalysisRunSummary): SectionData['alerts'] {
  const alerts = heardAlerts(ctx, [companyId]);
  const countOf = (wanted: string) => alerts.filter(({ severity }) => severity === wanted).length;
  return {
    total: figure(alerts.length, [], { unit: 'adet' }),
    critical: countOf('kritik'),
    warning: countOf('uyari'),
  };
}
