import type { HesapRiskScan } from '#shared/contracts/denetim/hesap-risk.ts';
import type { RiskChainView } from '#shared/contracts/denetim/risk-zinciri.ts';
import type { ChainOrigin } from '#shared/denetim/risk-zinciri/labels.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { type FindingItem, kaynakliSayi, onemOf, type SeverityMap, satirlar } from './item.ts';

const ONEM_HESAP_RISK: SeverityMap = { KRITIK: 'kritik', YUKSEK: 'yuksek', ORTA: 'orta' };
const ONEM_RISK_ZINCIRI: SeverityMap = { kritik: 'kritik', yuksek: 'yuksek', orta: 'orta' };

/** One for each account and hit, made as they are taken; none where nothing was scanned. */
export function hesapRiskBulgulari({
  summary,
  accounts,
  catalog,
}: HesapRiskScan): Iterable<FindingItem> | null {
  if (!summary) return null;
  return itemsOf(accounts, catalog);
}

function* itemsOf(
  accounts: HesapRiskScan['accounts'],
  catalog: HesapRiskScan['catalog'],
): Generator<FindingItem> {
  const rules = new Map(catalog.map((rule) => [rule.code, rule]));
  for (const { code, name, balanceMinor, hits } of accounts)
    for (const hit of hits) {
      const rule = rules.get(hit.code);
      const label = `${code} ${name}`.trim();
      yield {
        anahtar: `${code}|${hit.code}`,
        severity: onemOf(ONEM_HESAP_RISK, hit.severity) ?? 'dusuk',
        title: `${label}: ${hit.name}`,
        description: rule?.description ?? '',
        action:
          rule?.treatment[0]?.text ?? 'Hesabı ve dayanak belgeleri Hesap Risk Taraması ekranında inceleyin.',
        basis: rule?.basis ?? null,
        figures: [
          kaynakliSayi('Hesap bakiyesi', fromMinor(balanceMinor), 'para', {
            table: 'trial_balance_lines',
            id: code,
            label,
          }),
        ],
        sourceRef: `trial_balance_lines:${code}`,
      };
    }
}

/** The weak ratios of the chain are findings of the run already. */
export function riskZinciriBulgulari({ findings }: RiskChainView) {
  const from = (wanted: ChainOrigin): FindingItem[] =>
    findings
      .filter(({ origin }) => origin === wanted)
      .map(({ id, level, title, calculation, reason, check, sourceDoc, item, value }) => ({
        anahtar: `zincir:${id}`,
        severity: onemOf(ONEM_RISK_ZINCIRI, level) ?? 'dusuk',
        title,
        description: satirlar(calculation, reason),
        action: check,
        basis: sourceDoc,
        figures: value ? [{ label: item, figure: value }] : [],
        sourceRef: `risk_zinciri:${id}`,
      }));
  return { belgeMutabakati: from('mutabakat'), riskKurali: from('kullanici'), nakitKalitesi: from('nakit') };
}
