import { type AuditFinding, type AuditRiskResult, applies } from '#shared/denetim/audit/result.ts';
import { type FindingItem, rated, type SeverityMap, satirlar } from '../../bulgu/item.ts';

/** A scenario that waits for data is shown on its own screen: a hundred of them would bury the desk. */
const ONEM_DENETIM: SeverityMap = { yuksek: 'yuksek', orta: 'orta' };

const keyOf = ({ code }: Pick<AuditFinding, 'code'>) => `denetim:${code}`;

const itemsOf = ({
  code,
  level,
  title,
  reason,
  valueText,
  thresholdText,
  remedy,
  sources,
  value,
}: AuditFinding) =>
  rated(ONEM_DENETIM, level, {
    anahtar: keyOf({ code }),
    title,
    description: satirlar(
      reason,
      `Gösterge değeri: ${valueText}. Eşik: ${thresholdText.replace(/\.$/, '')}.`,
    ),
    action: remedy,
    basis: sources.map((source) => source.title).join('; ') || null,
    figures: [{ label: 'Gösterge değeri', figure: value }],
    sourceRef: `audit_risk_runs:${code}`,
  });

/** The tax-risk signals are left out: the analysis run has written them. */
export function denetimBulgulari({ findings }: AuditRiskResult): Record<'vdk' | 'gib', FindingItem[]> {
  const own = findings.filter((finding) => finding.origin === 'senaryo' && applies(finding));
  const ofBoard = ({ agencies }: AuditFinding) => agencies.includes('VDK') || agencies.includes('KURGAN');
  return {
    vdk: own.filter(ofBoard).flatMap(itemsOf),
    gib: own.filter((finding) => !ofBoard(finding)).flatMap(itemsOf),
  };
}

/** Scenarios that lack an input this time: what was found with it isn't solved by that. */
export const bekleyenDenetimler = ({ findings }: AuditRiskResult): string[] =>
  findings.filter((finding) => finding.missingInputs.length > 0 && applies(finding)).map(keyOf);

const DECLARED_PROFIT = keyOf({ code: 'HB_TICARI_KAR' });

/** Whether the books still have the profit that was declared: it is told though nobody asked for an audit. */
export function declaredProfitFinding(result: AuditRiskResult): { items: FindingItem[]; unjudged: string[] } {
  const waiting = bekleyenDenetimler(result);
  return {
    items: denetimBulgulari(result).vdk.filter(({ anahtar }) => anahtar === DECLARED_PROFIT),
    unjudged: result.findings.map(keyOf).filter((key) => key !== DECLARED_PROFIT || waiting.includes(key)),
  };
}
