/*
 * Presents a finished stamp duty result and calculates nothing itself: figures, messages and steps
 * arrive ready in the result. The verdict on the basis steers the display, as it sets the badge,
 * the tone of the messages and whether a fourth figure appears. The table of saved records colours
 * its status column with the same tone map, so a verdict looks alike in both places.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { MissingParameters, UsedParameters } from '#kit/figures/parameter-uses.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { missingParameterMessage } from '#shared/bordro/calculation.ts';
import { ANSWER_LABELS } from '#shared/tesvik/istisna/catalogue.ts';
import {
  DAMGA_VERDICT_LABELS,
  type DamgaResultDto,
  type DamgaVerdict,
} from '#shared/tesvik/istisna/damga/result.ts';

/**
 * The record type makes the compiler ask for a tone whenever a verdict is added. The component
 * also tests for 'dogrulanmali' directly, for the tone of the messages and the extra card, so a
 * further verdict that needs a warning has to be considered there too.
 */
export const DAMGA_VERDICT_TONES: Readonly<Record<DamgaVerdict, Tone>> = {
  istenmedi: 'neutral',
  dogrulandi: 'success',
  dogrulanmali: 'warning',
};

/** The duty with and without the exemption, and how it came about. */
export function DamgaSonuc({ result }: { result: DamgaResultDto }) {
  // wageCap may be missing; its entry in the fact list then gets the empty value instead of a
  // figure.
  const { basisVerdict, wageCap, otherBases } = result;
  // The facts are one object with labels as keys, and the conditions are spread in last. A
  // condition labelled like a fixed entry, say "Kur", would therefore replace it, and two
  // conditions with the same label would leave only the later answer. The tax due if the exemption
  // is confirmed appears only while the verdict is 'dogrulanmali'.
  return (
    <div data-damga-sonuc="" className="grid gap-4">
      <KpiGrid className="grid-cols-2 gap-3 lg:grid-cols-4">
        <KpiCard title="Ödenecek damga vergisi" value={result.taxPayable} />
        <KpiCard title="İstisnasız vergi" value={result.taxBeforeExemption} />
        <KpiCard title="İstisna edilen vergi" value={result.exemptTax} />
        {basisVerdict === 'dogrulanmali' && (
          <KpiCard title="İstisna doğrulanırsa ödenecek" value={result.taxIfExempt} />
        )}
      </KpiGrid>
      <Card
        title="Sonucun ayrıntısı"
        description={result.basisLabel}
        actions={
          <StatusBadge label={DAMGA_VERDICT_LABELS[basisVerdict]} tone={DAMGA_VERDICT_TONES[basisVerdict]} />
        }
      >
        <NoteList tone={basisVerdict === 'dogrulanmali' ? 'warning' : 'info'} notes={result.messages} />
        <NoteList tone="warning" notes={result.warnings} />
        <MissingParameters
          missing={result.missingParameters.map((missing) => ({
            code: missing.code,
            note: missingParameterMessage(missing),
          }))}
        />
        <FactList
          items={{
            'Vergilendiği kâğıt': result.paper,
            'Bedel (TL)': <Figure align="left" value={result.baseTry} />,
            Kur: result.fxNote,
            Tarife: <Figure align="left" value={result.rate} decimals={3} />,
            'Ücret sınırı': wageCap && <Figure align="left" value={wageCap} />,
            Harç: <Figure align="left" value={result.fee} />,
            'Harç ve istisna': result.feeNote,
            ...Object.fromEntries(
              result.conditions.map(({ label, answer }) => [label, ANSWER_LABELS[answer]]),
            ),
          }}
        />
        <div className="grid gap-4 text-sm sm:grid-cols-2">
          <section className="grid content-start gap-2">
            <h3 className="font-medium">Hesap adımları</h3>
            <BulletList items={result.steps} emptyText="" />
          </section>
          <section className="grid content-start gap-2">
            <h3 className="font-medium">Bu belge için öteki dayanaklar</h3>
            <BulletList items={otherBases.map(({ label }) => label)} emptyText="Başka dayanak yok." />
          </section>
        </div>
        <UsedParameters used={result.parameters} />
      </Card>
    </div>
  );
}
