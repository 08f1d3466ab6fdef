/*
 * Offers the rule catalogue of the account risk scan behind a button. The window's open state also
 * switches the query on, so the catalogue is not requested until someone opens it. The answer
 * brings the formula text and the rules, and each rule becomes one list item with its severity,
 * base points and threshold.
 */
import { useState } from 'react';
import { FactList } from '#kit/fields/fact-list.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { PencereCercevesi } from '#kit/window/pencere-cercevesi.tsx';
import type { HesapRiskRuleDto } from '#shared/contracts/denetim/hesap-risk.ts';
import { HESAPRISK_GENEL_ESIK } from '#shared/denetim/hesap-risk/scoring.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { Answered } from '../frame/answered.tsx';
import { SiddetRozeti } from './shared.tsx';

export function KuralKataloguPenceresi() {
  const [open, setOpen] = useState(false);
  // `enabled` follows the window, so a page that merely shows the button costs no request. The
  // hook itself still has to run on each render, which is why the condition is an option and not
  // an `if` around the call.
  const query = useApiQuery('hesapRisk.kurallar', {}, { enabled: open });
  return (
    <>
      <Button variant="outline" onClick={() => setOpen(true)}>
        Kural kataloğu
      </Button>
      <PencereCercevesi
        open={open}
        onOpenChange={setOpen}
        title="Hesap Risk Taraması kural kataloğu"
        description="Her kural mizandaki ilgili hesapları denetler; isabet şiddetine göre taban puan verir ve hesabın aktif payına göre çarpanla puana yansır."
        footer={
          <>
            <p className="mr-auto text-muted text-xs">
              Eşikler genel eşiktir ve doğrulanmalı durumdadır; kanuni oranlar yasal parametre setinden
              okunur.
            </p>
            <Button variant="outline" onClick={() => setOpen(false)}>
              Kapat
            </Button>
          </>
        }
      >
        <Answered query={query} what="Kural kataloğu">
          {({ formulaText, rules }) => (
            <>
              <p className="text-muted text-sm">{formulaText}</p>
              <ul className="divide-y">
                {rules.map((rule) => (
                  <RuleItem key={rule.code} rule={rule} />
                ))}
              </ul>
            </>
          )}
        </Answered>
      </PencereCercevesi>
    </>
  );
}

/**
 * The general-threshold badge depends on the rule's own flag, so rules without that flag show
 * severity and base points alone. The threshold's source is listed beside its text, letting a
 * reader tell where the limit comes from.
 */
function RuleItem({ rule }: { rule: HesapRiskRuleDto }) {
  return (
    <li className="grid gap-2 py-3 text-sm">
      <h3 className="flex flex-wrap items-center gap-2 font-medium">
        {rule.name}
        <SiddetRozeti severity={rule.severity} />
        <span className="font-normal text-muted text-xs">Taban puan {rule.basePoints}</span>
        {rule.generalThreshold && <StatusBadge label={HESAPRISK_GENEL_ESIK} />}
      </h3>
      <p>{rule.description}</p>
      <FactList
        items={{
          Kapsam: rule.appliesTo,
          Dayanak: rule.basis,
          Eşik: rule.thresholdText,
          'Eşik kaynağı': rule.thresholdSource,
        }}
      />
    </li>
  );
}
