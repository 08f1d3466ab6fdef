/*
 * Draws the two run-based views of the risk page from one risk chain answer. One shows counts,
 * rules that could not be judged and a card for each finding; the other shows reconciliation tests
 * with the figures on both sides. Neither fetches or changes anything: the status and level codes
 * in the data are mapped to labels and tones here, and the level badge is also used by the rule
 * list.
 */
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { RiskChainView } from '#shared/contracts/denetim/risk-zinciri.ts';
import {
  type ChainLevel,
  chainCounts,
  RECON_STATUS_TEXT,
  RECON_STATUSES,
  RISK_CHAIN_LEVEL_TEXT,
  RISK_FINDING_ORIGIN_TEXT,
} from '#shared/denetim/risk-zinciri/labels.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { FigureRows } from '../frame/figure-table.tsx';
import { OranliMetin } from '../oran/oranli-metin.tsx';

/**
 * The two highest levels share one tone, so the label is what tells them apart.
 */
const LEVEL_TONES = { kritik: 'danger', yuksek: 'danger', orta: 'warning', dusuk: 'info' } as const;
const RECON_TONES = {
  uyumlu: 'success',
  fark: 'danger',
  mevcut_kontrol: 'info',
  karsilastirilamadi: 'neutral',
} as const;

/**
 * The level is repeated in the description as a full phrase, since the short label does not say
 * what it measures.
 */
export function LevelBadge({ level }: { level: ChainLevel }) {
  const label = RISK_CHAIN_LEVEL_TEXT[level];
  return <StatusBadge tone={LEVEL_TONES[level]} label={label} description={`Risk seviyesi: ${label}`} />;
}

export function ChainTab({ view: { run, summary, findings, ruleEvaluations } }: { view: RiskChainView }) {
  // The one summary is split into counts by level, drawn as tiles, and counts by origin, joined
  // into a line of text.
  const { levels, origins } = chainCounts(summary);
  // `triggered` has three states, and null means that the rule could not be evaluated. The strict
  // comparison keeps rules that were evaluated and did not fire (false) out of the warnings.
  const unjudged = ruleEvaluations.filter(({ triggered }) => triggered === null);
  // The warnings come before the findings and do not depend on them, so "no findings" can appear
  // below a notice about an unjudged rule. The steps of a chain become an object keyed by label,
  // which relies on labels being distinct within one finding.
  return (
    <>
      <div className="grid grid-cols-4 gap-3">
        {levels.map(({ label, value }) => (
          <KpiCard key={label} title={label} value={exactCount(value)} />
        ))}
      </div>
      <p className="text-muted text-xs">
        {origins.map(({ label, value }) => `${label}: ${value}`).join(' · ')}
      </p>
      {unjudged.map(({ ruleId, name, reason }) => (
        <Notice key={ruleId} tone="warning">
          {name}: {reason}
        </Notice>
      ))}
      {!findings.length && (
        <EmptyState
          compact
          title="Risk bulgusu yok"
          description="Zayıf bantta oran, belge farkı, nakit uyarısı ya da tetiklenen kural bulunmadı."
        />
      )}
      {findings.map(
        ({ id, level, origin, title, item, period, sourceDoc, calculation, reason, check, chain }) => (
          <Card
            key={id}
            title={title}
            description={`${RISK_FINDING_ORIGIN_TEXT[origin]} · ${period} · ${sourceDoc}`}
            actions={<LevelBadge level={level} />}
          >
            <div className="grid gap-2 text-sm">
              <FactList
                items={{
                  Kalem: <OranliMetin text={item} runId={run.id} />,
                  Hesap: calculation,
                  Neden: reason,
                  'Kontrol edin': check,
                }}
              />
              <Ayrinti baslik="Zincirin adımları">
                <FactList items={Object.fromEntries(chain.map(({ label, text }) => [label, text]))} />
              </Ayrinti>
            </div>
          </Card>
        ),
      )}
    </>
  );
}

export function ReconciliationTab({ view: { reconciliation } }: { view: RiskChainView }) {
  const { tests, summary, declarationLabel } = reconciliation;
  // The status counts follow the fixed order of RECON_STATUSES, including those that are zero. A
  // left side labelled EMPTY_VALUE marks a test without figures: its table is left out, while the
  // note still explains the outcome.
  return (
    <>
      <p className="text-muted text-sm">
        {RECON_STATUSES.map((status) => `${RECON_STATUS_TEXT[status]}: ${summary[status]}`).join(' · ')}
        {declarationLabel && ` · Karşılaştırılan: ${declarationLabel}`}
      </p>
      <div className="grid grid-cols-2 gap-3">
        {tests.map(({ code, title, groupLabel, status, left, right, note, possibleCause, checkSource }) => (
          <Card
            key={code}
            title={title}
            description={groupLabel}
            actions={<StatusBadge tone={RECON_TONES[status]} label={RECON_STATUS_TEXT[status]} />}
          >
            <div className="grid gap-2 text-sm">
              {left.label !== EMPTY_VALUE && <FigureRows caption={title} rows={[left, right]} />}
              <p className="text-muted">{note}</p>
              {possibleCause && <p>Olası neden: {possibleCause}</p>}
              {checkSource && <p>Kontrol edilmesi gereken kaynak: {checkSource}</p>}
            </div>
          </Card>
        ))}
      </div>
    </>
  );
}
