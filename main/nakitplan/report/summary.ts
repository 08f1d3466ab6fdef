/*
 * Turns a company's cash plan into an executive summary. nakitPlaniOzeti loads the plan, derives
 * its series and passes them through seriesItems, which yields at most one attention item for a
 * series; issueItems adds at most one for the whole plan. The closing verdict rests on the series
 * known to go negative, while steps, basis and scope are taken from the plan itself. An active
 * scenario makes the result a draft.
 */
import { NAKIT_PLANI_REPORT_CODE } from '#shared/nakit/report-codes.ts';
import type { CashPlan } from '#shared/nakitplan/engine/build.ts';
import type { PlanSeries } from '#shared/nakitplan/engine/series.ts';
import { seriesName, seriesOf, weekDates, weekDatesSuffix } from '#shared/nakitplan/plan.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, kisalt, listeMetni, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import { type AttentionItem, type ExecutiveSummary, FINANS } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportParams } from '#shared/rapor/params.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { loadCashPlan } from './params.ts';

const ROUTE = '/nakit/nakit-plani';

function seriesItems(series: PlanSeries, plan: CashPlan): AttentionItem[] {
  const name = seriesName(series);
  // An undecided series gets an item of its own, since silence would read like a series that stays
  // positive.
  if (series.negativeStatus === 'bilinmiyor')
    return [
      maddeOlustur(
        'orta',
        `${name}: açılış bakiyesi veya bazı tutarlar bilinmediği için eksiye düşüp düşmeyeceği belirlenemedi.`,
        {
          hedef: hedef(ROUTE, { referans: `${name} · açılış bakiyesi` }),
          zorunlu: true,
        },
      ),
    ];
  const week = series.weeks.find(({ index }) => index === series.firstNegativeWeek);
  if (!week) return [];
  const { index, closing } = week;
  // Week indexes count from 1, so week 3 is at position 2 of plan.weeks. Should the range be
  // absent, the deadline is left out below; otherwise the task is due before the week starts.
  const range = plan.weeks[index - 1];
  const doubt = series.firstNegativeUncertain ? '; bilinmeyen kalemler nedeniyle daha erken olabilir' : '';
  // The effect is given for lira series alone; an amount in another currency appears just in the
  // sentence, written with its currency.
  return [
    maddeOlustur(
      'kritik',
      `${name}: nakit ${index}. haftada${weekDatesSuffix(range)} eksiye düşüyor; hafta kapanışı ${formatMoney(closing.value, series.currency)}${doubt}.`,
      {
        hedef: hedef(ROUTE, { satir: `h${index}`, referans: `${name} · ${index}. hafta` }),
        ...(series.currency === 'TRY' && { etki: closing }),
        ...(range && { sure: `${formatDateTR(range.start)} tarihinden önce` }),
        sorumlu: FINANS,
      },
    ),
  ];
}

function issueItems({ issues }: CashPlan): AttentionItem[] {
  const faults = issues.filter(({ severity }) => severity !== 'bilgi');
  // The same text can be recorded more than once. Three faults with two different messages are
  // announced as 2, and the first message is quoted.
  const messages = [...new Set(faults.map(({ message }) => message))];
  // An empty list stays empty here, so a plan without faults gets no item.
  return messages.slice(0, 1).map((first) =>
    maddeOlustur(
      'orta',
      `${messages.length} eksik veya tutarsız kayıt planı yanıltabilir: ${kisalt(first, 140)}`,
      {
        hedef: hedef(ROUTE, { referans: 'Eksik veya tutarsız kayıtlar' }),
        zorunlu: true,
      },
    ),
  );
}

export function nakitPlaniOzeti(params: ReportParams, ctx: ReportBuildContext): ExecutiveSummary {
  const { plan, companyText } = loadCashPlan(params, ctx);
  const series = seriesOf(plan);
  // Series of unknown status aren't in this list, which is why the sentence for an empty one
  // speaks of known negative weeks.
  const negative = series.filter(({ negativeStatus }) => negativeStatus === 'var').map(seriesName);
  return buildExecutiveSummary({
    kod: NAKIT_PLANI_REPORT_CODE,
    konu: 'Nakit planı',
    // A plan of nothing isn't a good one.
    ...(!series.length && { eksikNeden: 'Bakiye, ödeme ya da tahsilat girilmemiş.' }),
    bulgular: [...series.flatMap((one) => seriesItems(one, plan)), ...issueItems(plan)],
    yol: plan.actions.slice(0, 5).map((action) =>
      adimOlustur(kisalt(action, 240), {
        hedef: hedef(ROUTE, { referans: 'Eksi hafta ve aksiyon önerileri' }),
        sorumlu: FINANS,
      }),
    ),
    yargiEk: negative.length
      ? `${listeMetni(negative, 3)} serisinde eksi hafta var.`
      : 'İncelenen serilerde bilinen eksi hafta yok.',
    dayanak: [
      '13 haftalık nakit planı (kesin ve olası tahsilatlar, ödemeler, açılış bakiyesi)',
      ...plan.notes.slice(0, 2),
    ],
    kapsam: `${companyText}; plan ${weekDates({ start: plan.startDate, end: plan.endDate })}; hesap günü ${formatDateTR(plan.asOf)}${plan.scenarioActive ? '; senaryo uygulanıyor' : ''}.`,
    asama: plan.scenarioActive ? 'taslak' : 'on',
  });
}
