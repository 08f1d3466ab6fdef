/*
 * Turns the home screen's overview into the executive summary of the daily report. The overview is
 * built in steps with pauses, reduced by `dayOf` to what happens, what needs attention and what
 * waits, and these become the judgement, the findings and the path of action. When nothing needs
 * attention, the cards are examined once more for gaps, so that a lack of records isn't presented
 * as a good day.
 */
import { setImmediate } from 'node:timers/promises';
import { withPauses } from '#shared/data/steps.ts';
import type { CardLink } from '#shared/ozet/overview/card-state.ts';
import { dayOf } from '#shared/ozet/overview/day.ts';
import { GENELBAKIS_GUNLUK_OZET_REPORT_CODE } from '#shared/rapor/codes.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { ExecutiveSummary } from '#shared/rapor/degerlendirme/summary.ts';
import { COMPANY_PARAM, textParam } from '#shared/rapor/params.ts';
import type { ProviderInput } from '../../rapor/assessment/providers.ts';
import { readContext } from '../../rapor/screens/read-context.ts';
import { overviewInSteps, type RecordsOverview } from './build.ts';

/**
 * A null link stays null; spreading it into the options below then adds nothing.
 */
const targetOf = (link: CardLink | null) =>
  link && { hedef: hedef(link.path, link.search && { parametreler: link.search }) };

/** Why a day without anything to watch isn't good either: nobody knows what the cash will be. */
function unknownDay({ forecast, ...cards }: RecordsOverview): string | null {
  // With cash open, the projected total decides alone: a null value means that the forecast
  // couldn't be completed.
  if (forecast.state !== 'kilitli')
    return forecast.forecast.tryEquivalent.projected.value === null
      ? 'Nakit tahmini için güncel bakiye, kur ya da ödeme kaydı eksik.'
      : null;
  // With cash locked there is no forecast to judge by, so one filled card among these three is
  // enough to speak about the day.
  const { limits, covenants, analysis } = cards;
  return [limits, covenants, analysis].some(({ state }) => state === 'dolu')
    ? null
    : 'Banka ve analiz kaydı yok.';
}

/** The day's report opens with the lines that stand above the home screen. */
export async function gunlukOzetDegerlendirmesi({
  params,
  ctx,
  document,
}: ProviderInput): Promise<ExecutiveSummary> {
  const companyId = textParam(params, COMPANY_PARAM.key) ?? undefined;
  // `setImmediate` lets other work of the process run between the steps of a long build.
  const overview = await withPauses(overviewInSteps(readContext(ctx), { companyId }), setImmediate);
  const { neOluyor, dikkat, bekliyor } = dayOf(overview);
  // Asked only when the attention list is empty; a null answer leaves the field out of the
  // summary.
  const eksikNeden = dikkat.length ? null : unknownDay(overview);
  return buildExecutiveSummary({
    kod: GENELBAKIS_GUNLUK_OZET_REPORT_CODE,
    konu: 'Günün özeti',
    ...(eksikNeden && { eksikNeden }),
    bulgular: dikkat.map(({ onem, metin, link }) => maddeOlustur(onem, metin, { ...targetOf(link) })),
    yol: bekliyor.map(({ metin, link }) => adimOlustur(metin, { ...targetOf(link) })),
    yargiEk: neOluyor,
    dayanak: ['Genel Bakış panosunun kartları'],
    kapsam: document.scope.map(({ value }) => value).join(' · '),
  });
}
