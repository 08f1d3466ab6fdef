/*
 * Answers the screen's request for a report's evaluation. The report and its provider are looked
 * up first, then the user's module and permissions are checked, and only then is the evaluation
 * worked out. What stands in the way comes back as an answer with a reason, except a YETKI_YOK
 * error, which is thrown on. Registration also starts the screen reports and connects the
 * consistency warnings to the logger.
 */
import type { SessionUser } from '#shared/access/session-user.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { degerlendirmeGetir } from '#shared/contracts/rapor/degerlendirme.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type HandlerContext, holdsPermission } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { readerOf } from '../definitions/build-context.ts';
import { type ReportDefinition, reportRegistry } from '../definitions/registry.ts';
import { envOf } from '../pipeline/environment.ts';
import { startScreenReports } from '../screens/read-context.ts';
import { evaluateReport } from './evaluate-report.ts';
import { getOzetSaglayici } from './providers.ts';
import { temelTutarlilikGunlugu } from './warnings.ts';

type Answer = ResultOf<typeof degerlendirmeGetir>;

export function registerDegerlendirmeService(router: Router, deps: ServiceDeps): void {
  const { logger, database } = deps;
  startScreenReports({ handle: database, logger });
  temelTutarlilikGunlugu((message, detail) => logger.warn(message, detail));
  // The asynchronous work is done in prepare; the handler merely passes on the answer it receives.
  router.handle(degerlendirmeGetir, (_input, _ctx, answer: Answer) => answer, {
    prepare: (input, ctx) => screenEvaluation(input, ctx, deps),
  });
}

const unavailable = (reason: string): Answer => ({ available: false, reason, degerlendirme: null });

/** Who sees a screen sees its evaluation: the right to take the report away isn't asked for. */
function lockReason({ moduleId, requires = [] }: ReportDefinition, user: SessionUser): string | null {
  if (!user.modules.includes(moduleId)) return 'Bu değerlendirme için ilgili modülün açık olması gerekir.';
  // A definition without requires passes, as every is true for an empty list. Null means that
  // nothing is locked.
  return requires.every((permission) => holdsPermission(user, permission))
    ? null
    : 'Bu değerlendirmeyi görmek için gereken yetkiniz yok.';
}

/** The evaluation with which the screen's report would open. */
async function screenEvaluation(
  input: InputOf<typeof degerlendirmeGetir>,
  call: HandlerContext,
  deps: ServiceDeps,
): Promise<Answer> {
  const user = readerOf(call);
  const definition = reportRegistry.get(input.code);
  // Both are needed: a report can be registered without a provider, and the reader gets the same
  // sentence in either case.
  if (!definition || !getOzetSaglayici(input.code))
    return unavailable('Bu ekran için genel değerlendirme tanımlı değil.');
  const locked = lockReason(definition, user);
  if (locked) return unavailable(locked);

  try {
    const request = { env: envOf(call, deps), definition, user, now: call.nowDate, params: input.params };
    return { available: true, reason: null, degerlendirme: await evaluateReport(request) };
  } catch (failure) {
    // A refusal of access must stay an error for the caller. Other failures, such as a wrong
    // parameter, become a reason on the screen.
    if (failure instanceof ZvError && failure.code === 'YETKI_YOK') throw failure;
    return unavailable(
      kullaniciIletisi(failure, 'Genel değerlendirme hazırlanamadı; ayrıntı günlük dosyasına yazıldı.', {
        // Faults that have no message for the user are written here, while the screen shows the
        // general sentence.
        gunluk: (line) => call.logger.error(line),
        baglam: 'Genel değerlendirme',
      }),
    );
  }
}
