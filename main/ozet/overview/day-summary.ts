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
import { overviewInSteps } from './build.ts';

const targetOf = (link: CardLink | null) =>
  link && { hedef: hedef(link.path, link.search && { parametreler: link.search }) };

/** The cards by which a day is judged. */
const JUDGED = ['cash', 'payments', 'forecast', 'limits', 'covenants', 'analysis'] as const;

/** The day's report opens with the lines that stand above the home screen. */
export async function gunlukOzetDegerlendirmesi({
  params,
  ctx,
  document,
}: ProviderInput): Promise<ExecutiveSummary> {
  const companyId = textParam(params, COMPANY_PARAM.key) ?? undefined;
  const overview = await withPauses(overviewInSteps(readContext(ctx), { companyId }), setImmediate);
  const { neOluyor, dikkat, bekliyor } = dayOf(overview);
  const isKnown = dikkat.length > 0 || JUDGED.some((card) => overview[card].state === 'dolu');
  return buildExecutiveSummary({
    kod: GENELBAKIS_GUNLUK_OZET_REPORT_CODE,
    konu: 'Günün özeti',
    ...(!isKnown && { eksikNeden: 'Nakit, banka ve analiz kaydı yok.' }),
    bulgular: dikkat.map(({ onem, metin, link }) => maddeOlustur(onem, metin, { ...targetOf(link) })),
    yol: bekliyor.map(({ metin, link }) => adimOlustur(metin, { ...targetOf(link) })),
    yargiEk: neOluyor,
    dayanak: ['Genel Bakış panosunun kartları'],
    kapsam: document.scope.map(({ value }) => value).join(' · '),
  });
}
