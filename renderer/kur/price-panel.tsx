/*
 * Lays out the full view of rates and prices: a currency table, a crypto table where crypto is on,
 * and a footer with the controls for updating, manual entry and the automatic update. The figures
 * come in as props, so new ones reach the tables through the owner of the queries, not through the
 * update button's own result. Each table shows its own age and its own message when it has nothing
 * to list.
 */
import { PencilLineIcon, RefreshCwIcon } from 'lucide-react';
import { classes } from '#kit/classes.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { CryptoView } from '#shared/contracts/kur/kripto.ts';
import type { FxSummary } from '#shared/contracts/kur/kur.ts';
import { currencyName } from '#shared/kur/currencies.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatNumber } from '#shared/text/display.ts';
import { ChangeCell } from './change-cell.tsx';
import { cryptoFreshness, formatClock } from './clock-text.ts';
import { KurOtomatikAnahtari } from './kur-otomatik-anahtari.tsx';
import { formatPrice, priceIn } from './price-text.ts';
import { useUpdatePrices } from './use-update-prices.ts';

interface Props {
  fx: FxSummary;
  /**
   * Undefined until the crypto query has answered; the panel then behaves as if crypto were
   * switched off.
   */
  crypto: CryptoView | undefined;
  /**
   * The panel only reports the click; the caller opens the form, which has to outlive this panel.
   */
  onManualEntry(): void;
}

/** What the strip of the top bar opens. */
export function PricePanel({ fx, crypto, onManualEntry }: Props) {
  // While updating is true the button is disabled, so a second click can't start another update
  // from here.
  const { update, updating } = useUpdatePrices(crypto?.enabled ?? false);
  return (
    <>
      <div className="grid gap-4 p-4">
        <FxTable fx={fx} />
        {crypto?.enabled && <CryptoTable crypto={crypto} />}
      </div>
      <footer className="grid gap-3 border-t bg-sunken p-4">
        <div className="flex gap-2">
          <Button size="sm" disabled={updating} onClick={() => void update()}>
            <RefreshCwIcon className={classes(updating && 'animate-spin')} />
            {updating ? 'Güncelleniyor…' : 'Şimdi güncelle'}
          </Button>
          <ActionButton size="sm" variant="outline" permission="edit" onClick={onManualEntry}>
            <PencilLineIcon />
            Elle kur gir
          </ActionButton>
        </div>
        <KurOtomatikAnahtari acik={fx.autoUpdate} />
      </footer>
    </>
  );
}

/**
 * Cells are styled from the table element, so both tables look alike: names to the left, numbers
 * to the right. Tailwind finds its classes by scanning the source text, so they must be written
 * out whole and not put together at run time.
 */
const TABLE =
  'w-full tabular-nums [&_td]:py-1 [&_td]:text-right [&_th]:py-1 [&_th]:text-left [&_th]:font-normal [&_thead]:text-muted [&_thead]:text-xs [&_thead_th:not(:first-child)]:text-right';

/**
 * Rates may be from different days: the heading shows rateDate, and a row shows its own date only
 * where that differs. The unit is text and is printed unless it is "1", so a yen rate for 100
 * units reads "100 Japon yeni".
 */
function FxTable({ fx: { rates, rateDate, stale } }: Pick<Props, 'fx'>) {
  // Returns before the section, so an empty list shows neither a heading nor the badge for old
  // rates.
  if (!rates.length)
    return <p className="text-muted">Kayıtlı kur yok. Kurları TCMB’den alın ya da elle girin.</p>;
  return (
    <section aria-label="Döviz kurları">
      <header className="mb-2 flex items-center gap-2">
        <h2 className="font-semibold">Döviz kurları</h2>
        <span className="text-muted text-sm">{rateDate && formatDateTR(rateDate)}</span>
        {stale && (
          <StatusBadge
            label="Güncel değil"
            tone="warning"
            description="Kurlardan biri önceki iş gününden eski."
            className="ml-auto"
          />
        )}
      </header>
      <table className={TABLE}>
        <thead>
          <tr>
            <th scope="col">Para birimi</th>
            <th scope="col">Döviz alış</th>
            <th scope="col">Döviz satış</th>
          </tr>
        </thead>
        <tbody>
          {rates.map(({ currency, unit, forexBuying, forexSelling, source, ...rate }) => (
            <tr key={currency}>
              <th scope="row">
                {unit !== '1' && `${unit} `}
                {currencyName(currency)}
                {source === 'manuel' && <span className="text-muted text-xs"> · elle girilen</span>}
                {rate.rateDate !== rateDate && (
                  <span className="text-muted text-xs"> · {formatDateTR(rate.rateDate)}</span>
                )}
              </th>
              <td>{formatNumber(forexBuying, 4)}</td>
              <td className="font-medium">{formatNumber(forexSelling, 4)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </section>
  );
}

/**
 * The parts appear independently of each other: an error can stand below older quotes, and the
 * note that nothing was fetched yet needs both a missing fetch time and no error.
 */
function CryptoTable({ crypto }: { crypto: CryptoView }) {
  const { quotes, fetchedAt, stripCurrency, missingSymbols, lastError, source } = crypto;
  // One moment serves the freshness and the printed time, so the two can't disagree. It moves on
  // only with the next render; no timer runs here.
  const now = new Date();
  // Warns in two steps: anything but "taze" colours the time as a warning, and only "guncel_degil"
  // adds the badge. A price that is one hour old is coloured; one that is 25 hours old gets the
  // badge as well.
  const freshness = cryptoFreshness(fetchedAt, now);
  return (
    <section aria-label="Kripto fiyatları">
      <header className="mb-2 flex items-center gap-2">
        <h2 className="font-semibold">Kripto fiyatları</h2>
        {fetchedAt && (
          <span className={classes('text-sm', freshness === 'taze' ? 'text-muted' : 'text-warning')}>
            {source} · {formatClock(fetchedAt, now)}
          </span>
        )}
        {freshness === 'guncel_degil' && (
          <StatusBadge label="Güncel değil" tone="warning" className="ml-auto" />
        )}
      </header>
      {quotes.length > 0 && (
        <table className={TABLE}>
          <thead>
            <tr>
              <th scope="col">Varlık</th>
              <th scope="col">{stripCurrency === 'TRY' ? 'Fiyat (TL)' : 'Fiyat (USD)'}</th>
              <th scope="col">24 saat</th>
            </tr>
          </thead>
          <tbody>
            {quotes.map((quote) => (
              <tr key={quote.coinId}>
                <th scope="row">
                  {quote.name} <span className="text-muted text-xs">{quote.symbol}</span>
                </th>
                <td className="font-medium">{formatPrice(priceIn(stripCurrency, quote))}</td>
                <td>
                  <ChangeCell value={quote.change24h} />
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      )}
      {missingSymbols.length > 0 && (
        <p className="mt-1 text-muted text-xs">Listede bulunamayanlar: {missingSymbols.join(', ')}.</p>
      )}
      {lastError && <p className="mt-1 text-warning text-xs">{lastError}</p>}
      {!fetchedAt && !lastError && <p className="text-muted">Fiyatlar henüz alınmadı.</p>}
    </section>
  );
}
