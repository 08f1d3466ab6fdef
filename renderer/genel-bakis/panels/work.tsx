/*
 * Shows what needs the user's attention: open findings, alerts, payment approvals, tasks,
 * incentives and tax deadlines. The panels share one pattern, with counts as badges on top, then
 * the leading items, then a way to the full list. Where an item links to a screen, the access
 * check comes before the click is offered, and the item's company is handed over with the link.
 * Counts and items arrive separately, so a panel can know of more entries than it lists.
 */
import { Figure } from '#kit/figures/figure.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { SEVERITY_TONES } from '#kit/page/tones.ts';
import { NOTIFICATION_KLASS_LABELS, NOTIFICATION_KLASSES } from '#shared/bildirim/badge.ts';
import type { FindingsAttention } from '#shared/contracts/ozet/ozet.ts';
import { TASK_PRIORITY_LABELS } from '#shared/nakit/tasks.ts';
import type { OverviewSummary, TaxDeadline } from '#shared/ozet/overview/cards.ts';
import { EVERY_PERIOD } from '#shared/sirket/periods/periods.ts';
import { formatDate, formatMonthOrYear } from '#shared/text/dates.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { useCompanyName } from '../../app/context/company-name.ts';
import { KLASS_LOOK } from '../../app/frame/bell/notification-row.tsx';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { useCanOpen, useGoTo } from '../../app/links/use-links.ts';
import { useRouteClosed } from '../../app/menu/menu-state.ts';
import { Counts, Item, Items, ItemTitle, Panel } from '../panel.tsx';
import { SettledBadge } from './maturities.tsx';

const RISK_DESK = '/uyum/risk-masasi';

/**
 * Works without a card, so title, message and link are all built here. The counts and the rows can
 * disagree, and the texts below are chosen to stay true in that case.
 */
export function BugunDikkatSeridi({
  dikkat: { kritik, yuksek, acikToplam, ilk },
}: {
  dikkat: FindingsAttention;
}) {
  // Keeps the total from falling below the number of rows on show: a count of 0 with 3 listed
  // findings gives 3.
  const total = Math.max(acikToplam, ilk.length);
  const open = `${formatInteger(total)} açık bulgu var (${formatInteger(kritik)} kritik, ${formatInteger(yuksek)} yüksek)`;
  // Used when no row is listed. A total above 0 then means the rows could not be read, and saying
  // "no open findings" would be wrong; only a total of 0 leads to that message.
  const emptyMessage = total
    ? `Bulgu satırları okunamadı ama ${open}; tümünü Risk Masası ekranında görün.`
    : 'Açık bulgu yok. Analiz çalıştırıldıkça ya da veri geldikçe bulgular burada özetlenir.';
  // The message must be null as soon as there are rows. The link asks for every period, because
  // the listed findings carry their own company and period and need not belong to the one selected
  // in the top bar.
  return (
    <Panel
      wide
      title={`Bugün dikkat (${ilk.length})`}
      description={ilk.length > 0 && `Önem sırasıyla ilk ${ilk.length} bulgu listelendi; toplam ${open}.`}
      message={ilk.length ? null : emptyMessage}
      link={{ path: RISK_DESK, search: { donem: EVERY_PERIOD } }}
      linkLabel={total ? `Risk Masası (${formatInteger(total)})` : 'Risk Masası'}
    >
      <Items testId="bugun-dikkat-liste">
        {ilk.map(({ id, severity, severityLabel, title, companyName, periodLabel, groupLabel }) => (
          <Item
            key={id}
            before={<StatusBadge tone={SEVERITY_TONES[severity]} label={severityLabel} hideSymbol />}
            title={title}
            details={[companyName, periodLabel, groupLabel]}
          />
        ))}
      </Items>
    </Panel>
  );
}

const DAILY_FINANCE = '/nakit/gunluk-finans';

/**
 * Each alert shows its class, company, category and date. A title can be clicked only if the alert
 * has a link and the user can open its path; if the route is closed, the hint tells why nothing
 * happens.
 */
export function AlertsPanel({ card }: { card: OverviewSummary['alerts'] }) {
  const { total, counts, items } = card;
  const goTo = useGoTo();
  const canOpen = useCanOpen();
  const { isClosed, hint } = useRouteClosed();
  const companyName = useCompanyName();
  // The total counts alerts beyond those listed: 12 in total with 5 items leave 7 for the line at
  // the end. A total without a value becomes 0 here, the result is not positive and the line is
  // left out.
  const unlisted = Number(total.value) - items.length;
  // The link follows the spread, so it replaces any link of the card and opens the daily finance
  // screen on its bugun tab. A class without alerts keeps its badge but turns neutral, so 0
  // doesn't draw attention.
  return (
    <Panel
      {...card}
      title="Açık uyarılar"
      description="Sistem bildirimleri önce, sonra önem sırasıyla; okundu işaretlemek için üst çubuktaki zil simgesini kullanın."
      link={{ path: DAILY_FINANCE, search: { sekme: 'bugun' } }}
      linkLabel="Günlük Finans · Bugün"
    >
      {items.length > 0 && (
        <Counts>
          Toplam <Figure value={total} />
          {NOTIFICATION_KLASSES.map((klass) => (
            <StatusBadge
              key={klass}
              tone={counts[klass] ? KLASS_LOOK[klass].tone : 'neutral'}
              label={`${NOTIFICATION_KLASS_LABELS[klass]}: ${counts[klass]}`}
              hideSymbol
            />
          ))}
        </Counts>
      )}
      <Items>
        {items.map(({ id, klass, title, categoryLabel, dueDate, link, companyId }) => (
          <Item
            key={id}
            before={
              <StatusBadge
                tone={KLASS_LOOK[klass].tone}
                label={NOTIFICATION_KLASS_LABELS[klass]}
                hideSymbol
              />
            }
            title={
              <ItemTitle
                onOpen={link && canOpen(link.path) && (() => void goTo(link, companyId))}
                hint={link && isClosed(link.path) ? hint : undefined}
              >
                {title}
              </ItemTitle>
            }
            details={[companyName(companyId), categoryLabel, dueDate && formatDate(dueDate)]}
          />
        ))}
      </Items>
      {unlisted > 0 && (
        <ArrowLink
          link={{ path: DAILY_FINANCE }}
          className="text-xs"
        >{`${unlisted} uyarı daha var; tümü Günlük Finans ekranının Bugün sekmesinde listelenir.`}</ArrowLink>
      )}
    </Panel>
  );
}

/**
 * Separates payments waiting for approval from approved ones waiting for their payment record. In
 * the rows, any status other than hazirlandi reads as waiting for payment, so a third status would
 * need a text of its own. Amounts are in minor units and are formatted with the currency of the
 * row.
 */
export function ApprovalsPanel({ card }: { card: OverviewSummary['approvals'] }) {
  return (
    <Panel
      {...card}
      title="Bekleyen ödeme onayları"
      description="Hazırlandı: onay bekliyor. Onaylandı: ödeme kaydı bekliyor."
      linkLabel="Ödeme Onayları"
    >
      {card.items.length > 0 && (
        <Counts>
          Bekleyen <Figure value={card.pending} />
          <StatusBadge tone="warning" label={`Onay bekleyen: ${card.prepared}`} />
          <StatusBadge tone="info" label={`Ödeme bekleyen: ${card.approved}`} />
        </Counts>
      )}
      <Items>
        {card.items.map(({ id, sourceLabel, status, plannedDate, amountMinor, currency }) => (
          <Item
            key={id}
            title={sourceLabel}
            details={[
              status === 'hazirlandi' ? 'Onay bekliyor' : 'Ödeme bekliyor',
              `planlanan ${formatDate(plannedDate)}`,
            ]}
          >
            {formatMoneyMinor(amountMinor, currency)}
          </Item>
        ))}
      </Items>
    </Panel>
  );
}

/**
 * The overdue count comes from the card and may include tasks that aren't listed, so it can differ
 * from the number of red badges in the rows. A task can carry the overdue and the high priority
 * badge at once; one without a due date reads "Vadesiz".
 */
export function TasksPanel({ card }: { card: OverviewSummary['tasks'] }) {
  return (
    <Panel
      {...card}
      title="Bekleyen görevler"
      description="Risk Masası'ndan ve diğer ekranlardan açılan görevler; vadesi geçenler kırmızı rozetle işaretlenir."
      linkLabel="Görevler"
    >
      {card.items.length > 0 && (
        <Counts>
          Açık <Figure value={card.open} />
          {card.overdue > 0 && <StatusBadge tone="danger" label={`Vadesi geçen: ${card.overdue}`} />}
        </Counts>
      )}
      <Items>
        {card.items.map(
          ({ id, title, companyName, dueDate, assigneeName, linkedLabel, overdue, priority }) => (
            <Item
              key={id}
              title={title}
              details={[companyName, dueDate ? formatDate(dueDate) : 'Vadesiz', assigneeName, linkedLabel]}
            >
              {overdue && <StatusBadge tone="danger" label="Vadesi geçti" />}
              {priority === 'yuksek' && <StatusBadge tone="warning" label={TASK_PRIORITY_LABELS.yuksek} />}
            </Item>
          ),
        )}
      </Items>
    </Panel>
  );
}

/**
 * The counts at the top are links themselves, each to its own target, while the rows show the
 * approaching or passed dates. As with the alerts, a title stays plain text if its link is missing
 * or closed to the user. With 9 dates and 5 rows, the last line points to the other 4 in the
 * notifications.
 */
export function TesvikKarti({ card }: { card: OverviewSummary['tesvik'] }) {
  const { counts, items, total } = card;
  const goTo = useGoTo();
  const canOpen = useCanOpen();
  return (
    <Panel
      {...card}
      title="Teşvik ve destekler"
      description="Süren teşvik, destek ve muafiyet kayıtları ile yaklaşan ya da geçen süreleri."
      linkLabel="Teşvik Belgeleri"
    >
      {counts.length > 0 && (
        <Counts>
          {counts.map(({ label, count, link }) => (
            <ArrowLink key={label} link={link} className="text-xs">{`${label}: ${count}`}</ArrowLink>
          ))}
        </Counts>
      )}
      <Items testId="tesvik-sureleri">
        {items.map(({ id, klass, title, dueDate, link, companyId }) => (
          <Item
            key={id}
            before={
              <StatusBadge
                tone={KLASS_LOOK[klass].tone}
                label={NOTIFICATION_KLASS_LABELS[klass]}
                hideSymbol
              />
            }
            title={
              <ItemTitle onOpen={link && canOpen(link.path) && (() => void goTo(link, companyId))}>
                {title}
              </ItemTitle>
            }
            details={[dueDate && formatDate(dueDate)]}
          />
        ))}
      </Items>
      {total > items.length && (
        <p className="text-muted text-xs">{`${total - items.length} süre daha var; tümü üst çubuktaki bildirimlerde.`}</p>
      )}
    </Panel>
  );
}

/**
 * Inclusive: 3 days left is already a warning, 4 days is still plain information.
 */
const NEAR_DAYS = 3;

/**
 * Picks a single badge for a deadline, and the order of the tests decides which.
 */
function DeadlineBadge({ item: { settled, daysLeft } }: { item: TaxDeadline }) {
  // Must come first, or a duty that is already settled would turn red on its last day.
  if (settled) return <SettledBadge />;
  // Zero days left means the deadline is today. It gets a word instead of "0 gün" and the
  // strongest tone.
  if (!daysLeft) return <StatusBadge tone="danger" label="Bugün" />;
  const tone = daysLeft <= NEAR_DAYS ? 'warning' : 'info';
  return <StatusBadge tone={tone} label={`${daysLeft} gün`} hideSymbol />;
}

/**
 * Lists the deadlines from today to the end of the window, each with the badge chosen by
 * DeadlineBadge. The count of today's deadlines is shown only beside a list; if there are items
 * but none is due today, a blue badge says so. The suzgec text is added below when the card has
 * one.
 */
export function VergiTakvimiKarti({ card }: { card: OverviewSummary['vergiTakvimi'] }) {
  const { pencereGun, suzgec, bugunSayisi, items } = card;
  return (
    <Panel
      {...card}
      title="Bugünkü vergi takvimi"
      description={`Bugün ve ${pencereGun} gün içinde son günü gelen yükümlülükler.`}
      linkLabel="Vergi Takvimi"
    >
      {items.length > 0 && (
        <Counts>
          {bugunSayisi ? (
            <StatusBadge tone="danger" label={`Bugün son gün: ${bugunSayisi}`} />
          ) : (
            <StatusBadge tone="info" label="Bugün son günü gelen yok" />
          )}
        </Counts>
      )}
      <Items testId="vergi-takvimi-liste">
        {items.map((item) => (
          <Item
            key={item.id}
            title={item.title}
            details={[formatDate(item.dueDate), item.periodLabel && formatMonthOrYear(item.periodLabel)]}
          >
            <DeadlineBadge item={item} />
          </Item>
        ))}
      </Items>
      {suzgec && (
        <p data-testid="vergi-takvimi-suzgec" className="text-muted text-xs">
          {suzgec}
        </p>
      )}
    </Panel>
  );
}
