/*
 * Sums up the state of daily finance as findings, a next step and the grounds for them. The scope
 * is resolved with a one-day-range horizon, the daily view is computed from it, and its forecast,
 * reminders and undated count each become findings. Nothing is stored; the result is handed to the
 * common summary builder, and the function is registered elsewhere under the daily report's code.
 */
import type { ForecastView } from '#shared/contracts/nakit/daily-views.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { D } from '#shared/money/decimal.ts';
import { GUNLUK_FINANS_REPORT_CODE } from '#shared/nakit/report-codes.ts';
import { forecastSentence } from '#shared/nakit/texts.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import { type AttentionItem, type ExecutiveSummary, FINANS } from '#shared/rapor/degerlendirme/summary.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { fromFigureDto } from '#shared/wire/figure-dto.ts';
import type { ProviderInput } from '../../rapor/assessment/providers.ts';
import { dailyFinanceView, dailyHorizon } from '../views/daily.ts';
import { reportScope } from './common.ts';

const ROUTE = '/nakit/gunluk-finans';

const tab = (sekme: string, referans: string) => hedef(ROUTE, { parametreler: { sekme }, referans });

/**
 * A currency gives a finding unless its projected balance is above zero. A value of 500 gives
 * none, 0 gives a medium one, and -500 a critical one. An unknown value is medium too, but marked
 * `zorunlu`.
 */
function forecastItems({ byCurrency }: ForecastView): AttentionItem[] {
  return byCurrency.flatMap((entry) => {
    const { value } = entry.projected;
    if (value !== null && D(value).greaterThan(0)) return [];
    const isShort = value !== null && D(value).isNegative();
    // Only a shortfall in TRY carries its amount as `etki`; one in another currency is told by its
    // sentence alone.
    return maddeOlustur(isShort ? 'kritik' : 'orta', forecastSentence(entry), {
      hedef: tab('bakiye', '30 gün sonu tahmini'),
      sorumlu: FINANS,
      zorunlu: value === null,
      ...(isShort && entry.currency === 'TRY' && { etki: fromFigureDto(entry.projected) }),
    });
  });
}

export function gunlukFinansOzeti({ params, ctx }: ProviderInput): ExecutiveSummary {
  const { data, bankId, companyText, bankText } = reportScope(
    params,
    ctx,
    dailyHorizon('1')(localDateIso(ctx.now)),
  );
  // The range must match the one given to `dailyHorizon` above, or the loaded data and the view
  // would cover different spans.
  const { forecast, reminders, undatedCount } = dailyFinanceView(data, { bankId, range: '1' });
  const overdue = reminders.filter((item) => item.overdue).length;
  // Built even when nothing is overdue, because the step below borrows its target. It is listed as
  // a finding only when the count is above zero.
  const late = maddeOlustur('yuksek', `Vadesi geçmiş ${overdue} ödeme var.`, {
    hedef: tab('hatirlatmalar', 'Hatırlatmalar'),
    sorumlu: FINANS,
  });
  const undated = maddeOlustur('orta', `Vadesi girilmemiş ${undatedCount} ödeme tahmine katılmıyor.`, {
    hedef: hedef('/banka/urun-riskleri'),
    zorunlu: true,
  });
  // A missing reason is given only if the forecast has no currency at all. Findings keep the order
  // forecast, overdue, undated, and at most two forecast notes join the grounds.
  return buildExecutiveSummary({
    kod: GUNLUK_FINANS_REPORT_CODE,
    konu: 'Günlük finans',
    ...(!forecast.byCurrency.length && { eksikNeden: 'Bakiye, ödeme ya da beklenen tahsilat girilmemiş.' }),
    bulgular: [...forecastItems(forecast), ...(overdue ? [late] : []), ...(undatedCount ? [undated] : [])],
    yol: overdue
      ? [
          adimOlustur('Geciken ödemeleri “Ödendi” olarak kaydedin ya da takip gününü güncelleyin.', {
            hedef: late.hedef,
            sorumlu: FINANS,
          }),
        ]
      : [],
    dayanak: [
      'Kredi vadeleri, son bakiyeler, beklenen tahsilatlar ve planlı ödemeler',
      ...forecast.notes.slice(0, 2),
    ],
    kapsam: `${companyText}; ${bankText}; hesap günü ${formatDateTR(data.asOf)}.`,
    asama: 'on',
  });
}
