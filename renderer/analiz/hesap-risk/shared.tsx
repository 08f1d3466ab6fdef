/*
 * Holds the badges and text helpers for account risk, and a card that leads to the account scan.
 * Both badges take their colour from one tone table, and the text helpers put a placeholder where
 * a value is null, so that an unknown value is not read as zero.
 */
import { Card } from '#kit/fields/card.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { HesapRiskAccount } from '#shared/contracts/denetim/hesap-risk.ts';
import {
  HESAPRISK_BAND_LABELS,
  HESAPRISK_SEVERITY_LABELS,
  type RiskBand,
  type RiskSeverity,
} from '#shared/denetim/hesap-risk/scoring.ts';
import { BILGI_BEKLENIYOR, formatMoneyMinor, formatNumber, formatPercent } from '#shared/text/display.ts';

export const HESAP_RISK_ROUTE = '/analiz/hesap-risk-taramasi';

/**
 * Also indexed by severity in SiddetRozeti, so each severity must be a key here too. YUKSEK and
 * KRITIK share a tone; BantRozeti sets KRITIK apart with bold type.
 */
export const BAND_TONES = {
  TEMIZ: 'success',
  DUSUK: 'info',
  ORTA: 'warning',
  YUKSEK: 'danger',
  KRITIK: 'danger',
} as const;

/**
 * The score ranges are plain text that nothing here derives from the scoring rules; when a
 * threshold moves, these sentences must be changed by hand.
 */
const BAND_DESCRIPTIONS = {
  TEMIZ: 'Hiçbir kural isabet etmedi.',
  DUSUK: 'Puan 1–24: küçük veya tek bulgu.',
  ORTA: 'Puan 25–49: belgelendirilmesi gereken bulgu.',
  YUKSEK: 'Puan 50–74: öncelikle ele alınmalı.',
  KRITIK: 'Puan 75–100: mali müşavirle acil çalışılmalı.',
} as const;

export function BantRozeti({ band }: { band: RiskBand }) {
  return (
    <StatusBadge
      tone={BAND_TONES[band]}
      label={HESAPRISK_BAND_LABELS[band]}
      description={BAND_DESCRIPTIONS[band]}
      className={band === 'KRITIK' ? 'font-bold' : undefined}
    />
  );
}

export function SiddetRozeti({ severity }: { severity: RiskSeverity }) {
  return <StatusBadge tone={BAND_TONES[severity]} label={HESAPRISK_SEVERITY_LABELS[severity]} />;
}

const SIDE_WORDS = { borc: ' borç', alacak: ' alacak' } as const;

/**
 * The side words bring their own leading space, so a balance without a side ends cleanly after the
 * amount.
 */
export const balanceText = ({ balanceMinor, side }: HesapRiskAccount): string =>
  `${formatMoneyMinor(balanceMinor)}${side ? SIDE_WORDS[side] : ''}`;
export const shareText = (share: string | null): string =>
  share === null ? BILGI_BEKLENIYOR : formatPercent(share);
/**
 * A whole score such as 42 is shown without decimals, and 42.5 with one.
 */
export const scoreText = (score: number | null): string =>
  score === null ? BILGI_BEKLENIYOR : formatNumber(score, Number.isInteger(score) ? 0 : 1);

/**
 * Without a runId the scan screen is opened with no calistirma parameter at all, not with an empty
 * one.
 */
export function HesapBazliTaramaBaglantisi({ runId }: { runId?: string }) {
  return (
    <Card className="print:hidden">
      <div className="flex items-center justify-between gap-4 text-sm">
        <p>
          Mizandaki her hesabı tek tek puanlayan kural tabanlı taramada hesap başına teşhis, tedavi ve
          hazırlanacak belgeleri görebilirsiniz.
        </p>
        <Button
          variant="outline"
          size="sm"
          onClick={() => openScreen(HESAP_RISK_ROUTE, runId ? { calistirma: runId } : {})}
        >
          Hesap bazlı tarama
        </Button>
      </div>
    </Card>
  );
}
