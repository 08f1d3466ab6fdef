/*
 * Shows the bank side of the overview: how full the limits are, how the covenants stand and what
 * collateral is recorded. Limits and covenants are drawn from cards of the overview summary, while
 * the collateral panel queries its own list and builds its state from the answer. Amounts of
 * different currencies are kept apart throughout and never added up.
 */
import { Figure } from '#kit/figures/figure.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { MODULE_LABELS } from '#shared/access/modules.ts';
import { heldCollaterals } from '#shared/banka/kayit/spans.ts';
import { COVENANT_RESULT_LABELS } from '#shared/banka/kayit/vocabulary.ts';
import type { UsageBand } from '#shared/banka/limit/thresholds.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { figure } from '#shared/money/figure.ts';
import { fromMinor, sumMinor } from '#shared/money/minor.ts';
import { filled, locked, waiting } from '#shared/ozet/overview/card-state.ts';
import { limitStateText, type OverviewSummary } from '#shared/ozet/overview/cards.ts';
import { formatMoney, formatPercent } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ALL_COMPANIES, useAppContext } from '../../app/context/app-context.ts';
import { useCardAction, useOpenSource } from '../../app/links/use-links.ts';
import { Amount, Counts, Item, Items, ItemTitle, Panel } from '../panel.tsx';
import { UsageBar } from './usage-bar.tsx';

/**
 * Applies to each currency separately. The banks are cut in the order they arrive, which the
 * description promises to be fullest first, so an unsorted list would hide the wrong ones.
 */
const BANKS_SHOWN = 5;

/**
 * Draws one group per currency: a total line, then its leading banks. The total line counts all
 * banks of the currency, not just those listed, so 8 banks give "8 banka" above 5 rows.
 */
export function LimitsPanel({ card }: { card: OverviewSummary['limits'] }) {
  const { warn, breach } = card.thresholds;
  const actionOf = useCardAction();
  // Shared by the total and the bank rows, so both use the same thresholds. A usage without a
  // value must stay null: Number(null) would be 0 and the bar would claim an unused limit. The
  // label names the bank and currency because it is the accessible name of the bar.
  const meter = ({ usage, band }: { usage: FigureDto; band: UsageBand | null }, label: string) => (
    <>
      <UsageBar
        ratio={usage.value === null ? null : Number(usage.value)}
        band={band}
        warn={Number(warn)}
        breach={Number(breach)}
        label={`${label} limit kullanımı`}
      />
      <Figure value={usage} format="percent" className="min-w-12" />
    </>
  );
  return (
    <Panel
      {...card}
      title="Limit kullanımı"
      description={`Uyarı eşiği ${formatPercent(warn, 0)}, aşım eşiği ${formatPercent(breach, 0)}; en dolu bankalar önde.`}
      linkLabel="Limit ve Findeks"
    >
      {card.currencies.map(({ currency, banks, ...total }) => (
        <Items key={currency}>
          <Item
            title={<strong className="font-semibold">{`${currency} toplamı`}</strong>}
            details={[
              `${banks.length} banka`,
              `kullanılabilir ${formatMoney(total.available.value, currency)}`,
            ]}
          >
            {meter(total, currency)}
          </Item>
          {banks.slice(0, BANKS_SHOWN).map((bank) => (
            <Item
              key={bank.bankId}
              title={<ItemTitle onOpen={actionOf(card, bank.link)}>{bank.name}</ItemTitle>}
              details={[limitStateText(bank)]}
            >
              {meter(bank, `${bank.name} ${currency}`)}
            </Item>
          ))}
        </Items>
      ))}
    </Panel>
  );
}

/**
 * Both unmeasured results are neutral, since a missing measurement is neither a pass nor a breach.
 * The keys must cover each result a covenant can have, as the rows look their tone up here.
 */
const RESULT_TONES = {
  uygun: 'success',
  sinirda: 'warning',
  ihlal: 'danger',
  olculemedi: 'neutral',
  olculmedi: 'neutral',
} as const;
/**
 * The shared labels have to be extended with olculmedi, which the rows can carry as a result too.
 */
const RESULT_LABELS = { ...COVENANT_RESULT_LABELS, olculmedi: 'Ölçülmedi' };

export function CovenantsPanel({ card }: { card: OverviewSummary['covenants'] }) {
  const { total, counts, items } = card;
  const openSource = useOpenSource();
  // The two unmeasured results share one badge in the counts: 2 and 1 are shown as "Ölçülmedi: 3".
  // The rows below still use the label of their own result. A row without a value shows no figure
  // and hands its note to the badge, so the reason stays readable.
  const unmeasured = counts.olculemedi + counts.olculmedi;
  return (
    <Panel
      {...card}
      title="Kovenant durumu"
      description="Etkin kovenantlar son analizin oranlarıyla ölçülür."
      linkLabel="Kovenantlar"
    >
      <Counts>
        Etkin <Figure value={total} />
        {(['uygun', 'sinirda', 'ihlal'] as const).map((result) => (
          <StatusBadge
            key={result}
            tone={RESULT_TONES[result]}
            label={`${RESULT_LABELS[result]}: ${counts[result]}`}
          />
        ))}
        {unmeasured > 0 && <StatusBadge label={`Ölçülmedi: ${unmeasured}`} />}
      </Counts>
      <Items>
        {items.map(({ covenantId, name, rule, bankName, value, result }) => (
          <Item key={covenantId} title={name} details={[rule, bankName]}>
            {value.value !== null && <Figure value={value} onOpenSource={openSource} />}
            <StatusBadge
              tone={RESULT_TONES[result]}
              label={RESULT_LABELS[result]}
              description={value.value === null ? value.note : undefined}
            />
          </Item>
        ))}
      </Items>
    </Panel>
  );
}

const COLLATERALS_TITLE = 'Teminat kayıt tutarı';

/**
 * Goes through three situations: module closed to the user, nothing to total (still reading,
 * failed or no held collateral), and totals per currency. Held collaterals are picked by today's
 * local date, so an expired one drops out.
 */
export function TeminatPanel() {
  const { companyId } = useAppContext();
  const enabled = usePermission().canModule('banka');
  // The query is a hook and must run before the early return below, or the order of hooks would
  // change with the permission. The enabled option keeps it from asking for a module the user may
  // not open. For all companies the filter is left empty.
  const { data, error } = useApiQuery('collaterals.list', companyId === ALL_COMPANIES ? {} : { companyId }, {
    enabled,
  });
  if (!enabled)
    return (
      <Panel
        title={COLLATERALS_TITLE}
        {...locked(
          `${MODULE_LABELS.banka} modülü kullanıcınız için kapalı olduğundan teminat tutarları gösterilemiyor.`,
        )}
      />
    );
  // Until data arrives an empty list stands in, which leads to the waiting state below. Groups are
  // sorted by currency code, so their order doesn't depend on the order of the records.
  const byCurrency = [
    ...Map.groupBy(heldCollaterals(data ?? [], localDateIso(new Date())), ({ currency }) => currency),
  ].sort(([a], [b]) => a.localeCompare(b));
  // Used only while there is no data. Once a list has been read, an empty result gets its own
  // message, which says that no record is not the same as a total of zero.
  const unread = error ? errorMessage(error) : 'Teminat kayıtları okunuyor.';
  // Sums are taken in minor units and converted once at the end, which avoids rounding fractions:
  // 500 and 250 add up to 750, that is 7.50.
  return (
    <Panel
      {...(byCurrency.length
        ? filled()
        : waiting(data ? 'Aktif teminat kaydı yok; tutar gösterilemiyor (sıfır sayılmaz).' : unread, null))}
      title={COLLATERALS_TITLE}
      description="Nominal toplam · ekspertiz hariç. Ekspertiz değeri ayrı alandır ve Teminatlar ekranında görünür; farklı dövizler toplanmaz."
      link={{ path: '/banka/teminatlar' }}
      linkLabel="Teminatlar"
    >
      <Items>
        {byCurrency.map(([currency, rows]) => (
          <Amount
            key={currency}
            label={`${currency} · ${rows.length} kayıt`}
            currency={currency}
            value={figure(fromMinor(sumMinor(rows.map(({ amountMinor }) => amountMinor))))}
          />
        ))}
      </Items>
    </Panel>
  );
}
