/*
 * Shows the money side of the overview: free balances, bank payments by time window and the
 * forecast for the end of the horizon. Each panel only lays out figures that its card already
 * holds; no amount is added or converted here. The first two components are alternatives for the
 * same place, one for entered balances and one for balances taken from the trial balance.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { OTHER_PAYMENTS } from '#shared/nakit/texts.ts';
import { type OverviewSummary, PAYMENT_TITLES, type TrialBalanceCash } from '#shared/ozet/overview/cards.ts';
import { formatDate } from '#shared/text/dates.ts';
import { Amount, Counts, Items, Panel } from '../panel.tsx';

/**
 * The lines below the total are parts of it, not further amounts. Kasa and banka are left out when
 * they are missing, and the expected collections stand on their own with the dates they cover.
 */
export function CashPanel({ card }: { card: OverviewSummary['cash'] }) {
  const { kasa, banka, total, collections } = card.tryEquivalent;
  // Lira is skipped because the lines above are already in lira. The remaining ones are shown in
  // their own currency, so they can't be added to the total by eye.
  const foreign = card.byCurrency.filter(({ currency }) => currency !== 'TRY');
  // Accounts that are missing from the total are announced with a warning and their notes.
  // Otherwise a total that is too low would look complete.
  return (
    <Panel
      {...card}
      title="Nakit ve banka"
      description="Bloke düşülmüş serbest bakiyeler; dövizler güncel kurla çevrilir."
      linkLabel="Bakiye ve Bloke"
    >
      <Items>
        <Amount
          label="Serbest bakiye (TL karşılığı)"
          value={total}
          details={[`${card.accountCount} hesap`]}
          strong
        />
        {kasa && <Amount label="Kasa" value={kasa} />}
        {banka && <Amount label="Banka" value={banka} />}
        {foreign.map(({ currency, figure: value }) => (
          <Amount key={currency} label={`Bunun ${currency} olanı`} value={value} currency={currency} />
        ))}
        <Amount
          label="7 gün beklenen tahsilat"
          value={collections}
          details={[`${formatDate(card.collectionsFrom)} – ${formatDate(card.collectionsTo)}`]}
        />
      </Items>
      {card.excludedCount > 0 && (
        <Notice tone="warning" collapsible summary={`${card.excludedCount} hesap toplama alınmadı.`}>
          <BulletList items={card.excludedNotes} emptyText="" />
        </Notice>
      )}
    </Panel>
  );
}

/** Stands for the cash card while no balance has been entered. */
export function MizandanNakitPanel({
  card,
  mizandan,
}: {
  /**
   * Only firstStep is taken from the card. Its other values are not spread into the panel, so the
   * card's own state and message can't replace the derived figures.
   */
  card: OverviewSummary['cash'];
  mizandan: TrialBalanceCash;
}) {
  // The source label and the warning badge must stay with the amounts: these hold for the date of
  // the trial balance and may be older than the balances the user expects here.
  return (
    <Panel
      title="Nakit ve banka"
      description={`Kasa ve banka bakiyesi girilmediği için mizandan türetildi. ${mizandan.kaynakEtiketi}.`}
      firstStep={card.firstStep}
      link={mizandan.link}
      linkLabel="Veri Sağlığı"
    >
      <Counts>
        <StatusBadge tone="warning" label={mizandan.rozet} />
      </Counts>
      <Items>
        <Amount label="Kasa (100)" value={mizandan.kasa} />
        <Amount label="Banka (102)" value={mizandan.banka} />
        <Amount label="Toplam" value={mizandan.toplam} strong />
      </Items>
      <p className="text-muted text-xs">
        Tutarlar mizan tarihi itibarıyladır. Güncel serbest bakiye için Nakit ve ödemeler &gt; Bakiye ve Bloke
        ekranından bakiye girin ya da banka ekstresi yükleyin.
      </p>
    </Panel>
  );
}

/**
 * Draws one line per time window, each with its payment count and last day. A window without a
 * prepared title is named by its length, so 45 days without a title would read "45 gün içinde".
 */
export function PaymentsPanel({ card }: { card: OverviewSummary['payments'] }) {
  // Overdue and undated payments are counted in badges of their own. The sum of both counts
  // decides whether the row exists, then each badge checks its own count: 0 overdue and 2 undated
  // give just the yellow badge.
  return (
    <Panel
      {...card}
      title="Banka ödemeleri"
      description={`Taksit ve ürün vadelerinin TL karşılığı. ${OTHER_PAYMENTS}`}
      linkLabel="Banka ödemeleri"
    >
      <Items>
        {card.cards.map(({ days, count, to, tryEquivalent }) => (
          <Amount
            key={days}
            label={PAYMENT_TITLES[days] ?? `${days} gün içinde`}
            value={tryEquivalent}
            details={[`${count} ödeme`, `${formatDate(to)} tarihine kadar`]}
          />
        ))}
      </Items>
      {card.overdueCount + card.undatedCount > 0 && (
        <Counts>
          {card.overdueCount > 0 && (
            <StatusBadge tone="danger" label={`Vadesi geçen: ${card.overdueCount}`} />
          )}
          {card.undatedCount > 0 && (
            <StatusBadge tone="warning" label={`Vadesi girilmemiş: ${card.undatedCount}`} />
          )}
        </Counts>
      )}
    </Panel>
  );
}

/**
 * The description gives the formula, but the projected figure comes ready from the forecast, as do
 * the three figures under it. A change to the calculation therefore has to be made where the card
 * is built, and this text adapted to it.
 */
export function ForecastPanel({ card }: { card: OverviewSummary['forecast'] }) {
  const { horizonEnd, tryEquivalent, notes } = card.forecast;
  return (
    <Panel
      {...card}
      title="30 gün sonu tahmini"
      description="Serbest bakiye + beklenen tahsilat − kalan ödeme; TL karşılığı."
      linkLabel="Günlük Finans"
    >
      <Items>
        <Amount
          label="Tahmini bakiye"
          value={tryEquivalent.projected}
          details={[formatDate(horizonEnd)]}
          strong
        />
        <Amount label="Bugünkü bakiye" value={tryEquivalent.balance} />
        <Amount label="Beklenen tahsilat" value={tryEquivalent.collections} />
        <Amount label="Kalan ödeme" value={tryEquivalent.payments} />
      </Items>
      <Ayrinti baslik="Tahmin neleri kapsar?">
        <BulletList items={notes} emptyText="" />
      </Ayrinti>
    </Panel>
  );
}
