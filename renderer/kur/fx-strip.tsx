/*
 * Shows the newest currency rates and, where switched on, crypto prices as a compact strip; a
 * click on it opens the price panel in a popover. Two polled queries feed groupsOf, which brings
 * both kinds into one shape, and the strip renders all groups but hides those not chosen. Manual
 * entry starts in the panel, yet its drawer is rendered here, beside the popover, so that it
 * outlives the popover's closing.
 */
import { useQueryClient } from '@tanstack/react-query';
import { lazy, Suspense, useState } from 'react';
import { classes } from '#kit/classes.ts';
import { Popover, PopoverContent, PopoverTrigger } from '#kit/primitives/popover.tsx';
import { useApiQuery, useZvEvent } from '#renderer/app/api/hooks.ts';
import { gecersizKilinacaklar, markStale } from '#renderer/app/api/invalidation.ts';
import type { CryptoView } from '#shared/contracts/kur/kripto.ts';
import type { FxSummary } from '#shared/contracts/kur/kur.ts';
import { formatNumber } from '#shared/text/display.ts';
import { PricePanel } from './price-panel.tsx';
import { formatPrice, priceIn } from './price-text.ts';

/** Prices are renewed by the program itself, without an event. */
const CRYPTO_POLL_MS = 60_000;
/** Rates grow old in a window that stays open, too. */
const FX_POLL_MS = 60 * 60_000;

const ManualRateDrawer = lazy(async () => ({
  default: (await import('./manual-rate-drawer.tsx')).ManualRateDrawer,
}));

interface StripGroup {
  id: 'doviz' | 'kripto';
  label: string;
  prices: { code: string; price: string }[];
}

/**
 * The tuple type promises at least one group, which lets groups[0] serve as the fallback below.
 * The currency group is returned even without rates; the strip then shows its label in place of
 * prices.
 */
function groupsOf(fx: FxSummary, crypto: CryptoView | undefined): [StripGroup, ...StripGroup[]] {
  const rates: StripGroup = {
    id: 'doviz',
    label: 'Döviz kurları',
    prices: fx.rates.map((rate) => ({ code: rate.currency, price: formatNumber(rate.forexSelling, 4) })),
  };
  // Crypto has no group while its query is unanswered, while it is switched off or while there are
  // no quotes. With a single group the switching dots disappear too.
  if (!crypto?.enabled || !crypto.quotes.length) return [rates];
  const prices = crypto.quotes.map((quote) => ({
    code: quote.symbol,
    price: formatPrice(priceIn(crypto.stripCurrency, quote)),
  }));
  return [rates, { id: 'kripto', label: 'Kripto fiyatları', prices }];
}

/** The newest rates and prices in the top bar; a click opens them in full. */
export function FxStrip() {
  const cache = useQueryClient();
  const { data: fx } = useApiQuery('kur.latest', {}, { refetchInterval: FX_POLL_MS });
  // Polls only while the last answer says that crypto is enabled; otherwise the function gives
  // false, which stops the interval. After crypto is switched on, polling starts once some other
  // refetch has brought an answer with enabled set.
  const { data: crypto } = useApiQuery(
    'kripto.latest',
    {},
    { refetchInterval: ({ state }) => state.data?.enabled === true && CRYPTO_POLL_MS },
  );
  const [open, setOpen] = useState(false);
  const [entering, setEntering] = useState(false);
  // Holds the wish, not what is shown. If the wanted crypto group goes away, the first group
  // stands in, and crypto returns without a click as soon as it has quotes again.
  const [wanted, setWanted] = useState<StripGroup['id']>('doviz');
  // Rates that arrive by themselves change what a typed one changes.
  useZvEvent('fx.updated', () => void markStale(cache, gecersizKilinacaklar('kur.manualEntry')));
  // Must stay below the hooks: React needs the same hooks in the same order on each render, with
  // or without data.
  if (!fx) return null;
  const groups = groupsOf(fx, crypto);
  const shown = groups.find(({ id }) => id === wanted) ?? groups[0];
  return (
    <div className="flex items-center">
      <Popover open={open} onOpenChange={setOpen}>
        <PopoverTrigger asChild>
          <button
            type="button"
            data-testid="kur-seridi"
            title="Kurlar ve fiyatlar"
            className="flex h-8 items-center whitespace-nowrap rounded-md px-2 text-sm tabular-nums hover:bg-hover data-[state=open]:bg-hover"
          >
            {groups.map(({ id, label, prices }) => (
              <span
                key={id}
                data-serit-grup={id}
                data-etkin={id === shown.id}
                className={classes('flex gap-3', id !== shown.id && 'hidden')}
              >
                {/* As many as the window has room for: none is cut off. */}
                {prices.slice(0, 3).map(({ code, price }) => (
                  <span key={code} className="not-first:max-[78rem]:hidden nth-3:max-[90rem]:hidden">
                    <span className="text-muted">{code}</span> {price}
                  </span>
                ))}
                {!prices.length && <span className="text-muted">{label}</span>}
              </span>
            ))}
            {fx.stale && shown.id === 'doviz' && (
              <span role="img" aria-label="Güncel değil" className="ml-2 size-1.5 rounded-full bg-warning" />
            )}
          </button>
        </PopoverTrigger>
        <PopoverContent align="end" aria-label="Kurlar ve fiyatlar" className="w-96 p-0">
          <PricePanel
            fx={fx}
            crypto={crypto}
            onManualEntry={() => {
              // Both changes land in one render, so the popover closes as the drawer opens.
              setOpen(false);
              setEntering(true);
            }}
          />
        </PopoverContent>
      </Popover>
      {groups.length > 1 &&
        groups.map(({ id, label }) => (
          <button
            key={id}
            type="button"
            aria-label={label}
            aria-pressed={id === shown.id}
            title={label}
            data-testid={`serit-nokta-${id}`}
            onClick={() => setWanted(id)}
            className="grid size-4 place-content-center rounded-full"
          >
            <span
              className={classes('size-1.5 rounded-full', id === shown.id ? 'bg-accent' : 'bg-field-border')}
            />
          </button>
        ))}
      {entering && (
        <Suspense>
          <ManualRateDrawer open onOpenChange={setEntering} />
        </Suspense>
      )}
    </div>
  );
}
