/*
 * Lets the user switch crypto prices on, choose the watched symbols and pick the currency of the
 * prices. The outer card waits for the stored view; the inner one draws it and sends every change
 * through a single save function. The switch and the currency are saved at once, whereas the watch
 * list is first edited as a draft and saved with its own button. Stored values come from the view,
 * so local state holds only the draft, the open picker and a refusal message.
 */
import { PlusIcon, XIcon } from 'lucide-react';
import { useState } from 'react';
import { AranabilirSecici, type SearchableOption } from '#kit/fields/aranabilir-secici.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import type { CryptoView } from '#shared/contracts/kur/kripto.ts';
import type { OperationInput, OperationOutput } from '#shared/contracts/registry.ts';
import { fieldIssuesOf } from '#shared/errors/field-issues.ts';
import { CRYPTO_STRIP_CURRENCIES, CRYPTO_WATCHLIST_MAX } from '#shared/kur/kripto.ts';
import { ChoiceList } from './choice-list.tsx';
import { AyarlarKart } from './settings-card.tsx';
import { SwitchRow } from './switch-row.tsx';
import { useAyarlarDegisiklik } from './unsaved.ts';

const FULL_LIST = `En fazla ${CRYPTO_WATCHLIST_MAX} varlık takip edilebilir.`;
const ASSETS = [{ value: 'kripto', label: 'Piyasa değeri en büyük 250 varlık' }] as const;
const STRIP_CHOICES = CRYPTO_STRIP_CURRENCIES.map((value) => ({
  value,
  label: value === 'TRY' ? 'Türk lirası' : 'ABD doları',
  testId: `serit-para-${value}`,
}));

type Settings = OperationInput<'kripto.updateSettings'>;

/** One option for each symbol: of several assets that share one, the largest stands first in the list. */
export function symbolOptions(
  coins: OperationOutput<'kripto.liste'>['coins'],
  selected: readonly string[],
): SearchableOption[] {
  // A later entry overwrites an earlier one in a Map, so reversing first lets the front coin win.
  // With A (X), B (Y), C (X), the symbol X ends up pointing to A, and the filter below drops C
  // because it is not the same object.
  const bySymbol = new Map(coins.toReversed().map((coin) => [coin.symbol, coin]));
  // At the limit only symbols not yet selected are blocked; selected ones stay open so that they
  // can be taken off again.
  const isFull = selected.length >= CRYPTO_WATCHLIST_MAX;
  return coins
    .filter((coin) => bySymbol.get(coin.symbol) === coin)
    .map(({ symbol, name }) => ({
      value: symbol,
      label: `${name} (${symbol})`,
      group: ASSETS[0].value,
      ...(isFull && !selected.includes(symbol) && { disabledReason: FULL_LIST }),
    }));
}

export function KurKriptoKarti() {
  const { data: view, error } = useApiQuery('kripto.latest', {});
  if (error) return <QueryErrorNotice error={error} what="Kripto ayarları" />;
  if (!view) return <Skeleton className="h-64" />;
  return <CryptoSettings view={view} />;
}

function CryptoSettings({ view }: { view: CryptoView }) {
  // The version is the one that came with these values and goes back with each save, so it must be
  // read from the same view.
  const { enabled, watchlist, stripCurrency, settingsVersion } = view;
  /** The watch list while it is being changed. */
  const [edited, setEdited] = useState<readonly string[] | null>(null);
  const [picking, setPicking] = useState(false);
  const [issue, setIssue] = useState<string | null>(null);
  const { data: list } = useApiQuery('kripto.liste', {});
  // Null when the user may edit; otherwise the text that explains why not.
  const reason = usePermission().reasonFor('edit', 'yonetim');
  useAyarlarDegisiklik('kripto', edited !== null);
  const refresh = useApiMutation('kripto.refresh', {
    onSuccess: ({ message }) => notifyInfo(message),
    onError: notifyError,
  });
  const update = useApiMutation('kripto.updateSettings');

  // Sends the full settings: the stored values first, then the change over them. Saving the
  // currency during an edit therefore sends the stored watch list and leaves the draft untouched.
  // Errors are handled here and not thrown on, which is why callers may ignore the promise.
  const save = async (change: Partial<Settings>, message: string) => {
    // A refusal from an earlier attempt must not stand beside the new result.
    setIssue(null);
    try {
      const saved = await update.mutateAsync({
        enabled,
        watchlist,
        stripCurrency,
        version: settingsVersion,
        ...change,
      });
      notifySuccess(message);
      // The draft ends only when the list itself was saved; after a failure it stays for
      // correction.
      if (change.watchlist) setEdited(null);
      // Disabling the trigger does not change the picker's open state, so it is closed here.
      // Prices are fetched only on the step from off to on: enabled still holds the value from
      // before the save, so a currency change while on starts no refresh.
      if (!saved.enabled) setPicking(false);
      else if (!enabled) refresh.mutate({});
    } catch (error) {
      // A prefix is compared so that an issue on a single entry of the list is caught as well as
      // one on the list itself. It is shown under the list; other errors become a toast.
      const refused = fieldIssuesOf(error).find(({ path }) => path.startsWith('watchlist'));
      if (refused) setIssue(refused.message);
      else notifyError(error);
    }
  };

  const symbols = edited ?? watchlist;
  // Covers the list and the currency. The main switch leaves out the enabled test, or it could
  // never be turned on again.
  const closed = !enabled || update.isPending || reason !== null;
  // Adds or removes the symbol in a new array. The first toggle starts the draft from the stored
  // list: BTC, ETH with ETH toggled gives a draft of BTC.
  const toggle = (symbol: string) =>
    setEdited(symbols.includes(symbol) ? symbols.filter((known) => known !== symbol) : [...symbols, symbol]);
  return (
    <div data-kart="kur-kripto">
      <AyarlarKart
        title="Kur şeridi ve kripto fiyatları"
        description="Üst çubuktaki şeritte döviz kurlarının yanında kripto varlık fiyatları da gösterilebilir."
        helpTopic="yonetim-ayarlar--kur-seridi-ve-kripto-fiyatlari"
        note="Fiyatlar CoinGecko’dan, program penceresi açık ve odaktayken beş dakikada bir alınır."
      >
        <SwitchRow
          id="kripto-fiyatlari"
          label="Kripto fiyatlarını al ve göster"
          checked={enabled}
          disabled={update.isPending}
          disabledReason={reason}
          onChange={(on) =>
            void save({ enabled: on }, on ? 'Kripto fiyatları açıldı.' : 'Kripto fiyatları kapatıldı.')
          }
        />
        <div className="grid gap-2">
          <h3 className="font-medium text-sm">Takip listesi</h3>
          <div className="flex flex-wrap items-center gap-1.5">
            {symbols.map((symbol) => (
              <span
                key={symbol}
                className="inline-flex h-7 items-center gap-1 rounded-full border bg-sunken pr-1 pl-2.5 text-sm"
              >
                {symbol}
                <Button
                  variant="ghost"
                  size="icon-xs"
                  aria-label={`${symbol} takipten çıkar`}
                  disabled={closed || symbols.length === 1}
                  className="size-5 rounded-full text-muted"
                  onClick={() => toggle(symbol)}
                >
                  <XIcon />
                </Button>
              </span>
            ))}
            <AranabilirSecici
              open={picking}
              onOpenChange={setPicking}
              label="Takip edilecek varlık"
              options={symbolOptions(list?.coins ?? [], symbols)}
              groups={ASSETS}
              selected={symbols}
              onPick={toggle}
              searchPlaceholder="Ad veya simge yazın (ör. BTC)…"
              testId="kripto-takip"
              trigger={
                <Button variant="outline" size="sm" disabled={closed} data-testid="kripto-takip">
                  <PlusIcon />
                  Ekle
                </Button>
              }
            />
          </div>
          {issue && (
            <p role="alert" className="text-danger text-sm">
              {issue}
            </p>
          )}
          {edited && (
            <div className="flex gap-2">
              <Button
                size="sm"
                disabled={closed}
                onClick={() => void save({ watchlist: [...edited] }, 'Takip listesi kaydedildi.')}
              >
                Listeyi kaydet
              </Button>
              <Button size="sm" variant="ghost" onClick={() => setEdited(null)}>
                Vazgeç
              </Button>
            </div>
          )}
        </div>
        <div className="grid gap-2">
          <h3 className="font-medium text-sm">Fiyatların para birimi</h3>
          <ChoiceList
            label="Fiyatların para birimi"
            choices={STRIP_CHOICES}
            value={stripCurrency}
            disabled={closed}
            onChange={(currency) =>
              void save({ stripCurrency: currency }, 'Fiyatların para birimi kaydedildi.')
            }
          />
        </div>
      </AyarlarKart>
    </div>
  );
}
