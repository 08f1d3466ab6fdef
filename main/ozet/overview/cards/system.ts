// What the installation's own services tell; it is read at every call.

import type { FxRate } from '#shared/contracts/kur/kur.ts';
import { D } from '#shared/money/decimal.ts';
import { figure } from '#shared/money/figure.ts';
import { src } from '#shared/money/source-ref.ts';
import { filled, locked, step, waiting, waitingFigure } from '#shared/ozet/overview/card-state.ts';
import type { OverviewSummary } from '#shared/ozet/overview/cards.ts';
import { type FigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import { BACKUP_KINDS } from '#shared/yedek/kinds.ts';
import type { FxService } from '../../../kur/fx-service.ts';
import type { BackupManager } from '../../../yedek/manager.ts';

/** `closed` tells why the user can't open the screen of the backups: nothing there is his to do. */
export function backupCard(backups: BackupManager, closed: string | null): OverviewSummary['backup'] {
  // Both the first-backup step and the card's own link use this path, so the two lead to the same
  // screen.
  const path = '/yonetim/yedekleme';
  const last = backups.lastSuccessful();
  // Read once for two uses: the flag is returned in every state, while the note that explains it
  // needs an open screen and an earlier backup.
  const reminderDue = backups.reminderDue();
  // The order of the cases matters: a closed screen wins over everything, then an existing backup,
  // and only then the advice to take the first one. The fields below the state are filled even
  // when the card is locked.
  return {
    ...(closed
      ? locked(closed)
      : last
        ? filled(
            reminderDue
              ? 'Parolalı (taşınabilir) yedek hatırlatması zamanı geldi; yedeği harici bir diske de alın.'
              : null,
          )
        : waiting(
            'Henüz başarılı yedek yok.',
            step('Yedek alın', 'Yönetim > Yedekleme ekranında "Şimdi yedekle" ile ilk yedeği alın.', path),
          )),
    lastAt: last?.at ?? null,
    lastKind: BACKUP_KINDS.find((kind) => kind === last?.kind) ?? null,
    verified: Boolean(last?.verifiedAt),
    autoEnabled: backups.settings().autoEnabled,
    reminderDue,
    link: { path },
  };
}

/**
 * Gives the rate of one unit of the currency together with its source. A rate without a selling
 * price becomes a waiting figure that names the currency, not a zero.
 */
function unitRate({ currency, rateDate, forexSelling, unit, source }: FxRate): FigureDto {
  if (!forexSelling)
    return waitingFigure(`${currency} döviz satış kuru kayıtta yok.`, [`${currency} kuru`], 'oran');
  const from = src(
    'kur',
    `${currency}:${rateDate}`,
    `${source === 'TCMB' ? 'TCMB' : 'Elle girilen'} döviz satış kuru`,
    { table: 'fx_rates', date: rateDate },
  );
  // A quote may stand for several units: 25 for a unit of 100 gives 0.25. A unit that is zero,
  // empty or not a number counts as 1, which keeps the division defined.
  return toFigureDto(figure(D(forexSelling).dividedBy(Number(unit) || 1), [from], { unit: 'oran' }));
}

export function fxCard(fx: FxService): OverviewSummary['fx'] {
  const { rates, rateDate, stale, online } = fx.latest();
  // Staleness is mentioned only when there are rates. A single manual rate marks the whole card as
  // manual; otherwise the first rate names the source, and an empty list gives null.
  return {
    ...(rates.length
      ? filled(
          stale
            ? 'Kur tarihi önceki iş gününden eski; üst çubuktaki kur şeridinden güncelleyin veya elle kur girin.'
            : null,
        )
      : waiting('Kur bilgisi henüz yok; dövizli tutarların TL karşılığı "Bilgi bekleniyor" kalır.', null)),
    rateDate,
    stale,
    online,
    source: rates.some(({ source }) => source === 'manuel') ? 'manuel' : (rates[0]?.source ?? null),
    rates: rates.map((rate) => ({ currency: rate.currency, rate: unitRate(rate) })),
  };
}
