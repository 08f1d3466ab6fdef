/*
 * Renders a card for each signal of a tax risk run, with the diagnosis beside the treatment steps
 * and the documents below. The steps can be turned into tasks, and their state is looked up once
 * for the whole list: Signals gathers the keys of all steps, passes them to a single hook call and
 * hands the result down. Each card then builds its steps again and finds their state by key, so
 * both places must go through stepsOf with the same run.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { ProvenancePopover } from '#kit/figures/provenance-popover.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { UyumRun } from '#shared/contracts/uyum/run.ts';
import type { VergiRiskiView } from '#shared/contracts/uyum/tax-risk.ts';
import { TAX_RISK_ROUTE } from '#shared/oran/beneish-zones.ts';
import { TAX_RISK_LEVEL_LABELS } from '#shared/uyum/tax-risk/definitions.ts';
import { IlgiliOranlar, TAX_RISK_RATIO_CODES } from '../../../analiz/oran/ilgili/oran-eslemeleri.tsx';
import { stepKeyOf, useGorevDurumu } from '../../../nakit/gorev/gorev-durumu.ts';
import { GoreveDonusturDugmesi } from '../../../nakit/gorev/goreve-donustur-dugmesi.tsx';
import { LEVEL_TONE, Panel } from '../frame/parts.tsx';

type Signal = VergiRiskiView['items'][number];

/**
 * Translates a signal's level into a task priority: "orta" becomes "normal", and a signal that
 * couldn't be calculated gets the lowest one.
 */
const GOREV_ONCELIGI = { yuksek: 'yuksek', orta: 'normal', dusuk: 'dusuk', hesaplanamadi: 'dusuk' } as const;

/**
 * The recommendation, if there is one, comes first as "oneri", and the treatment steps follow by
 * zero-based index. With two treatment steps the list holds "oneri", 0 and 1, shown as no number,
 * "1." and "2.". The key is made from the position and not the text, so reordering the steps can
 * tie an existing task to different wording.
 */
const stepsOf = ({ code, recommendation, treatmentSteps }: Signal, run: UyumRun) =>
  [
    ...(recommendation ? [{ step: 'oneri', text: recommendation }] : []),
    ...treatmentSteps.map((text, step) => ({ step, text })),
  ].map((entry) => ({ ...entry, anahtar: stepKeyOf(run, code, entry.step) }));

export function Signals({ view: { run, items } }: { view: VergiRiskiView }) {
  // Stands before the empty check because a hook must run on every render; without items it simply
  // receives no keys.
  const durumlar = useGorevDurumu(
    'vergi-riski',
    run.companyId,
    items.flatMap((item) => stepsOf(item, run).map(({ anahtar }) => anahtar)),
  );
  if (!items.length) return <Notice>Bu çalıştırmada gösterge kaydı yok. Analizi yeniden başlatın.</Notice>;
  return items.map((item) => <DiagnosisTreatment key={item.id} {...{ item, run, durumlar }} />);
}

function DiagnosisTreatment({
  item,
  run,
  durumlar,
}: {
  item: Signal;
  run: UyumRun;
  durumlar: ReturnType<typeof useGorevDurumu>;
}) {
  // Two levels are in play: rawLevel gives the label and the task note, while level gives the
  // badge tone and the task priority.
  const { code, name, level, rawLevel, message, evidence, documents } = item;
  const levelText = TAX_RISK_LEVEL_LABELS[rawLevel];
  // LEVEL_TONE is looked up under "eksik" where the signal says "hesaplanamadi". The link given to
  // a task carries the run id, encoded because it sits in a query string.
  return (
    <Card
      title={name}
      className="grid-cols-1"
      description={`${item.valueText} · ${item.thresholdText} · ${item.basis}`}
      actions={
        <StatusBadge tone={LEVEL_TONE[level === 'hesaplanamadi' ? 'eksik' : level]} label={levelText} />
      }
    >
      <div className="grid grid-cols-[2fr_3fr] gap-3">
        <Panel title="Teşhis">
          <p>{message}</p>
          <IlgiliOranlar codes={TAX_RISK_RATIO_CODES[code]} runId={run.id} companyId={run.companyId} />
          {evidence.length ? (
            <ProvenancePopover title="Kanıt: göstergeye giren mizan satırları" sources={evidence}>
              <Button variant="link" className="justify-self-start">
                Kanıt satırları ({evidence.length})
              </Button>
            </ProvenancePopover>
          ) : (
            <p className="text-muted text-xs">Kanıt: toplam değerlerden hesaplandı.</p>
          )}
        </Panel>
        <Panel title="Tedavi">
          {stepsOf(item, run).map(({ anahtar, step, text }) => (
            <div key={anahtar} className="flex items-start justify-between gap-2">
              <p>
                {typeof step === 'number' && `${step + 1}. `}
                {text}
              </p>
              <GoreveDonusturDugmesi
                kaynak="vergi-riski"
                className="shrink-0"
                companyId={run.companyId}
                durum={durumlar.get(anahtar)}
                kaynakBaglantisi={`${TAX_RISK_ROUTE}?sekme=gostergeler&calistirma=${encodeURIComponent(run.id)}`}
                adim={{
                  anahtar,
                  baslik: `${name}: ${text}`,
                  oncelik: GOREV_ONCELIGI[level],
                  not: `Vergi İnceleme Riski göstergesi ${code} (${levelText}).`,
                }}
              />
            </div>
          ))}
        </Panel>
      </div>
      {documents.length > 0 && (
        <Panel title="Hazırlanacak belgeler">
          <BulletList items={documents} emptyText="" />
        </Panel>
      )}
    </Card>
  );
}
