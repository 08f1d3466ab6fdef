/*
 * Draws the treatment plan, grouped by the number of days in which a step is due, and lets each
 * step be turned into a task. A key made from the run and the step's code ties the two together:
 * the keys of all steps are used to look up task states, and the same key goes to the button that
 * creates the task.
 */
import { SUMMARY_ROLE_LABELS } from '#shared/rapor/degerlendirme/labels.ts';
import { stepKeyOf, useGorevDurumu } from '../../../nakit/gorev/gorev-durumu.ts';
import { GoreveDonusturDugmesi } from '../../../nakit/gorev/goreve-donustur-dugmesi.tsx';
import { Headed } from '../../frame/headed.tsx';
import { OranliMetin } from '../../oran/oranli-metin.tsx';
import { ScreenLink, SummaryBlock, type ViewProps } from './parts.tsx';

/**
 * Shared with the summary page, which finds the heading by this id to scroll to the plan.
 */
export const OZET_TEDAVI_ID = 'ozet-tedavi';

export function OzetTedavi({ view: { treatment, run } }: ViewProps) {
  // The lookup list, the new task's anahtar and tasks.get must all use this one function. If one
  // built its key differently, a step would not find its own task's state.
  const keyOf = ({ code }: { code: string }) => stepKeyOf(run, code);
  const tasks = useGorevDurumu('genel-ozet', run.companyId, treatment.map(keyOf));
  // Map.groupBy keeps the order in which horizons first occur and the order of steps inside each,
  // so the sorting must already be done in treatment. Horizons 30, 30, 60 give "30 gün içinde"
  // with two steps, then "60 gün içinde" with one. The printed number is the step's own order, not
  // its place in the group.
  return (
    <SummaryBlock
      id={OZET_TEDAVI_ID}
      title="Tedavi planı"
      description="Adımlar süresine, sonra çözdüğü bulgunun önemine göre sıralıdır."
    >
      {[...Map.groupBy(treatment, ({ horizon }) => horizon)].map(([horizon, steps]) => (
        <Headed key={horizon} title={`${horizon} gün içinde`}>
          <ol className="divide-y rounded-lg border bg-surface shadow-raised">
            {steps.map((one) => (
              <li
                key={one.code}
                className="grid break-inside-avoid grid-cols-[1.5rem_minmax(0,1fr)_auto] items-start gap-2 px-4 py-3"
              >
                <span className="text-muted tabular-nums">{one.order}.</span>
                <div className="grid gap-1">
                  <p>
                    <OranliMetin text={one.action} runId={run.id} />
                  </p>
                  {one.impactText && <p className="text-muted text-sm">Beklenen etki: {one.impactText}</p>}
                  <p className="flex flex-wrap items-center gap-x-3 text-muted text-xs">
                    {SUMMARY_ROLE_LABELS[one.role]} · {one.solvesText}
                    <ScreenLink screen={one.screen} runId={run.id} />
                  </p>
                </div>
                <GoreveDonusturDugmesi
                  kaynak="genel-ozet"
                  companyId={run.companyId}
                  adim={{
                    anahtar: keyOf(one),
                    baslik: one.action,
                    ufukGun: horizon,
                    sorumluRol: SUMMARY_ROLE_LABELS[one.role],
                    not: one.impactText,
                  }}
                  kaynakBaglantisi={`/analiz/genel-ozet?calistirma=${run.id}`}
                  durum={tasks.get(keyOf(one))}
                  className="print:hidden"
                />
              </li>
            ))}
          </ol>
        </Headed>
      ))}
    </SummaryBlock>
  );
}
