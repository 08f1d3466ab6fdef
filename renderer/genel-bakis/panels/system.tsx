/*
 * Shows the condition of the data the other panels rest on: last import, stale or missing
 * analyses, last backup and the exchange rates in use. The panels take their values from the
 * summary's cards and turn counts and flags into badge tones. The rates also lead back to their
 * source through the shared opener.
 */
import { Figure } from '#kit/figures/figure.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { OverviewSummary } from '#shared/ozet/overview/cards.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { BACKUP_KIND_LABELS } from '#shared/yedek/kinds.ts';
import { useOpenSource } from '../../app/links/use-links.ts';
import { Counts, Item, Items, Panel } from '../panel.tsx';

export function VeriSagligiKarti({ card }: { card: OverviewSummary['veriSagligi'] }) {
  // The two counts don't overlap: a period is stale if a newer draft trial balance came after its
  // analysis, and waiting if it has a draft but no analysis at all. Each count sets tone and label
  // together, so 0 gives a green badge with a sentence instead of a number.
  const { sirketSayisi, sonAktarim, bayatSayisi, analizBekleyenSayisi } = card;
  return (
    <Panel
      {...card}
      title="Son aktarımlar ve veri sağlığı"
      description={sirketSayisi > 0 && `${sirketSayisi} şirket kapsamında.`}
      linkLabel="Veri Sağlığı"
    >
      <div data-testid="veri-sagligi-ozeti" className="grid gap-2">
        <p>Son aktarım: {sonAktarim ? formatDateTime(sonAktarim) : 'Henüz aktarım yapılmadı'}</p>
        <Counts>
          <StatusBadge
            tone={bayatSayisi ? 'warning' : 'success'}
            label={bayatSayisi ? `Bayat analiz: ${bayatSayisi}` : 'Bayat veri yok'}
            description="Son analizden sonra yeni taslak mizan gelmiş dönem sayısı."
          />
          <StatusBadge
            tone={analizBekleyenSayisi ? 'warning' : 'success'}
            label={
              analizBekleyenSayisi
                ? `Analizi bekleyen mizan: ${analizBekleyenSayisi}`
                : 'Analizi bekleyen mizan yok'
            }
            description="Taslak mizanı olup hiç analizi yapılmamış dönem sayısı."
          />
        </Counts>
      </div>
    </Panel>
  );
}

/**
 * Verification and automatic backup are separate facts: a verified last backup can stand beside a
 * switched-off schedule, and then only one badge is yellow. The kind is added in brackets if it is
 * known.
 */
export function BackupPanel({ card }: { card: OverviewSummary['backup'] }) {
  const { lastAt, lastKind, verified, autoEnabled } = card;
  return (
    <Panel {...card} title="Yedek" linkLabel="Yedekleme">
      <p>
        Son yedek: {formatDateTime(lastAt)}
        {lastKind && ` (${BACKUP_KIND_LABELS[lastKind]})`}
      </p>
      <Counts>
        <StatusBadge
          tone={verified ? 'success' : 'warning'}
          label={verified ? 'Doğrulandı' : 'Doğrulanmadı'}
        />
        <StatusBadge
          tone={autoEnabled ? 'success' : 'warning'}
          label={`Otomatik yedek ${autoEnabled ? 'açık' : 'kapalı'}`}
        />
      </Counts>
    </Panel>
  );
}

/**
 * Two decimals would hide differences between rates: 41.1234 and 41.1199 would both read 41.12.
 */
const RATE_PLACES = 4;

/**
 * Any source other than manuel is labelled TCMB, so a further source would need its own text here.
 * Without a rate date the description is left empty, as neither day nor source could be stated.
 */
export function FxPanel({ card }: { card: OverviewSummary['fx'] }) {
  const { rateDate, source, rates } = card;
  const openSource = useOpenSource();
  return (
    <Panel
      {...card}
      title="Kurlar"
      description={
        rateDate &&
        `${formatDate(rateDate)} · ${source === 'manuel' ? 'elle girilen' : 'TCMB'} döviz satış kuru`
      }
    >
      <Items>
        {rates.map(({ currency, rate }) => (
          <Item key={currency} title={currency}>
            <Figure value={rate} decimals={RATE_PLACES} onOpenSource={openSource} />
          </Item>
        ))}
      </Items>
    </Panel>
  );
}
