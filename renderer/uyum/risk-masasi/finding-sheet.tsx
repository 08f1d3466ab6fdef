/*
 * Shows one finding in a side sheet, from its text and figures to the advice, the known facts and
 * the buttons. The actions arrive with their disabled reasons worked out; a click hands the
 * finding back to the action's onSelect. The button to the source screen is added only if that
 * screen's route is registered.
 */
import { useContext } from 'react';
import { FactList } from '#kit/fields/fact-list.tsx';
import { SideSheet } from '#kit/form/side-sheet.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PlaceContext } from '#kit/page/open-screen.ts';
import { Button } from '#kit/primitives/button.tsx';
import type { Bulgu } from '#shared/contracts/denetim/bulgu.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { FigureRows } from '../../analiz/frame/figure-table.tsx';
import { findingPlace, kaynagaGit } from '../../app/bulgu/source-screen.ts';
import { hasScreen } from '../../app/routes/registry.ts';
import type { FindingAction } from './actions.tsx';

interface Props {
  finding: Bulgu;
  /**
   * The label is the React key of its button, so two actions in one list must not share a label.
   */
  actions: readonly FindingAction[];
  onClose(): void;
}

export function FindingSheet({ finding, actions, onClose }: Props) {
  const { title, description, action, figures, gorev } = finding;
  // Supplies the route to check and the name on the button; the place that opens comes from
  // findingPlace.
  const screen = kaynagaGit(finding);
  // Whatever provides the context decides how the source screen opens, so the sheet need not know
  // where it is shown.
  const { open } = useContext(PlaceContext);
  // The keys are the labels on screen. Values may be missing, and the filter at FactList drops the
  // falsy ones: a finding without a task has no Görev line instead of an empty one.
  const facts = {
    Şirket: finding.companyName,
    Dönem: finding.periodLabel,
    Kaynak: finding.kaynakEtiketi,
    Dayanak: finding.basis,
    'Kabul gerekçesi': finding.acceptedReason,
    Görev: gorev && { acik: 'Açık', tamamlandi: 'Tamamlandı', iptal: 'İptal edildi' }[gorev.status],
    'İlk görülme': formatDateTime(finding.firstSeen),
    'Son görülme': formatDateTime(finding.lastSeen),
  };
  // The sheet is open for as long as it is mounted, so onClose has to make the parent stop
  // rendering it.
  return (
    <SideSheet
      open
      onOpenChange={onClose}
      title={title}
      description={`${finding.severityLabel} · ${finding.statusLabel} · ${finding.sourceTypeLabel}`}
    >
      <p className="whitespace-pre-line text-sm">{description}</p>
      {figures.length > 0 && (
        <FigureRows
          caption="Bulgunun sayıları"
          rows={figures.map(({ label, figure }) => ({ label, value: figure }))}
        />
      )}
      <div className="rounded-md border p-3 text-sm">
        <h3 className="font-medium">Ne yapmalı</h3>
        {action}
      </div>
      <FactList items={Object.fromEntries(Object.entries(facts).filter(([, value]) => value))} />
      <div className="flex flex-wrap gap-2">
        {actions.map(({ label, disabledReason, onSelect }) => (
          <ActionButton
            key={label}
            size="sm"
            variant="outline"
            disabledReason={disabledReason}
            onClick={() => onSelect(finding)}
          >
            {label}
          </ActionButton>
        ))}
        {hasScreen(screen.rota) && (
          <Button size="sm" onClick={() => open(findingPlace(finding))}>
            {screen.ad} ekranını aç
          </Button>
        )}
      </div>
    </SideSheet>
  );
}
