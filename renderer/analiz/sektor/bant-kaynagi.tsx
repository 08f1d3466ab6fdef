/*
 * Tells the reader whether a run's ratios were measured by bands from the sector's data or by the
 * general ones. BantKaynagiOzeti reads the thresholds from the run's summary, picks the matching
 * texts and passes source and description on to the badge. The badge is exported by itself as
 * well, for places that know the origin already.
 */
import { useLocation, useNavigate } from '@tanstack/react-router';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { ThresholdOrigin } from '#shared/oran/definitions/threshold-source.ts';
import { useApiQuery } from '../../app/api/hooks.ts';

/**
 * Two origins share the label Sektör bandı and differ only in tone, so the description has to
 * carry the rest.
 */
const BADGES = {
  genel: { label: 'Genel bant', tone: 'neutral' },
  sektor: { label: 'Sektör bandı', tone: 'success' },
  dogrulanmali: { label: 'Sektör bandı', tone: 'info' },
} as const;

interface BandSource {
  source: ThresholdOrigin;
  description: string;
}

/** Whether a ratio is measured by its sector's bands or by the general ones. */
export function BantKaynagiRozeti({ source, description }: BandSource) {
  return <StatusBadge {...BADGES[source]} description={description} hideSymbol />;
}

/**
 * Has the same three fields as the result of sectorBands, so the caller can take either one apart
 * in the same way.
 */
const GENERAL_BANDS = {
  source: 'genel',
  description: 'Bantlar genel eşiktir; sektör verisi bulunmuyor.',
  text: 'Bu çalıştırmada bantlar genel eşiktir (sektör verisi bulunmuyor); şirkete NACE kodu verip sektör veri seti yüklendiğinde analiz yeniden çalıştırılırsa bantlar sektörden türetilir.',
} as const;

/**
 * Without a NACE code the bracket is left out. With a count of 2 and the code 46.51, the
 * description begins with 2 oranın bandı and ends in (NACE 46.51).
 */
function sectorBands(count: number, naceCode: string | null) {
  const nace = naceCode ? ` (NACE ${naceCode})` : '';
  return {
    source: 'dogrulanmali',
    description: `${count} oranın bandı sektör veri setinden türetildi${nace}.`,
    text: `Bu çalıştırmada ${count} oranın bandı sektör veri setinin medyan ve çeyrekliklerinden türetildi${nace}; sağlık puanı ve hamle hedefleri bu bantlarla hesaplandı. Diğer oranlar genel banttadır.`,
  } as const;
}

/**
 * Serves as the target of the button and as the test that hides the button on that very screen.
 */
const COMPARISON_PATH = '/analiz/sektor-kiyas';

/** By which bands a run was scored. */
export function BantKaynagiOzeti({ runId }: { runId: string }) {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  // While the summary loads, or if it fails without data, this is undefined and nothing is drawn.
  // The line is an addition to a screen, so it shows no error of its own.
  const thresholds = useApiQuery('analiz.ozet', { runId }).data?.thresholds;
  if (!thresholds) return null;
  const { sectorRatios, naceCode } = thresholds;
  // One ratio with a sector band is enough to choose the sector text. The text is split off
  // because the badge takes only source and description.
  const { text, ...badge } = sectorRatios.length ? sectorBands(sectorRatios.length, naceCode) : GENERAL_BANDS;
  return (
    <div className="flex items-center gap-2 text-muted text-sm">
      <BantKaynagiRozeti {...badge} />
      <p className="min-w-0 flex-1">{text}</p>
      {pathname !== COMPARISON_PATH && (
        <Button
          size="sm"
          variant="outline"
          onClick={() => void navigate({ to: COMPARISON_PATH, search: { calistirma: runId } })}
        >
          Sektör Kıyası
        </Button>
      )}
    </div>
  );
}
