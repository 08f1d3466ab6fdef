/*
 * Renders one compliance test as a card, from its status and result down to the legal basis. The
 * item supplies what belongs to the single test, while the view supplies what belongs to the whole
 * run: its ids, the temporary note and the debt details. Two test codes get extra content from the
 * view. Parameters appear in two roles, missing ones to be defined and used ones to be inspected,
 * and both lead to the same parameter screen.
 */
import { ExternalLinkIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { ProvenancePopover } from '#kit/figures/provenance-popover.tsx';
import { DefterKalemRozeti } from '#kit/page/defter-kalem-rozeti.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { ComplianceItem, UyumTestlerView } from '#shared/contracts/uyum/tests.ts';
import { parameterRefStateText } from '#shared/parametre/state.ts';
import { usedParameterText } from '#shared/parametre/used-parameter.ts';
import { complianceApplicabilityCode } from '#shared/uyum/applicability/rows/compliance.ts';
import { COMPLIANCE_RATIO_CODES, IlgiliOranlar } from '../../analiz/oran/ilgili/oran-eslemeleri.tsx';
import { useKalemDurumu } from '../../app/context/book-type.ts';
import { ComplianceBadge, SmallList } from './parts.tsx';
import { GroupDebtPanel, ThinCapPanel } from './thin-cap-panel.tsx';

/**
 * Opened with kod alone to inspect a parameter, and with kod plus yeni: 'evet' from the button
 * that defines a missing one.
 */
const PARAMETERS = '/uyum/yasal-parametreler';

/**
 * Missing parameters do not always stop a test, so the notice has two wordings: with HESAPLANAMADI
 * the test could not run, with another status just the dependent part was left out. The TTK376
 * note and the ORTULU_SERMAYE panels come from the view, so they are tied to the test by its code
 * alone.
 */
export function TestCard({ item, view }: { item: ComplianceItem; view: UyumTestlerView }) {
  const { code, name, status, resultText, detail, action, missingParameters, basis } = item;
  // The related ratios need both the run and the company, whereas the thin capitalisation panel
  // receives the company alone.
  const { id: runId, companyId } = view.run;
  // The test code is first translated into the code used by the applicability rows. The result may
  // be undefined, hence the optional access where the badge reads it.
  const tag = useKalemDurumu(complianceApplicabilityCode(code));
  return (
    <Card
      title={name}
      className="grid-cols-1"
      actions={
        <>
          <DefterKalemRozeti status={tag?.status} reason={tag?.reason} />
          <ComplianceBadge status={status} />
        </>
      }
    >
      <div className="grid grid-cols-1 gap-3 text-sm">
        <p>{resultText}</p>
        <IlgiliOranlar codes={COMPLIANCE_RATIO_CODES[code]} runId={runId} companyId={companyId} />
        <SmallList lines={detail} />
        <div className="rounded-md border p-3">
          <h3 className="font-medium">Önerilen adım</h3>
          {action}
        </div>
        {missingParameters.length > 0 && (
          <Notice tone="warning">
            {status === 'HESAPLANAMADI'
              ? 'Eksik parametre: bu test çalıştırılamadı.'
              : 'Eksik parametre: testin buna bağlı kısmı hesaplanamadı.'}
            <div className="mt-2 flex flex-wrap gap-2">
              {missingParameters.map((kod) => (
                <Button
                  key={kod}
                  size="sm"
                  variant="outline"
                  onClick={() => openScreen(PARAMETERS, { kod, yeni: 'evet' })}
                >
                  {kod} parametresini tanımla
                </Button>
              ))}
            </div>
          </Notice>
        )}
        {code === 'TTK376' && view.temporaryNote && <Notice collapsible>{view.temporaryNote}</Notice>}
        {item.parameterRefs.length > 0 && <ParameterRefs item={item} />}
        {code === 'ORTULU_SERMAYE' && <ThinCapPanel detail={view.thinCap} companyId={companyId} />}
        {code === 'ORTULU_SERMAYE' && <GroupDebtPanel section={view.groupDebt} />}
        <p className="text-muted text-xs">Dayanak: {basis}</p>
      </div>
    </Card>
  );
}

/**
 * Rendered when the test has at least one parameter reference. The sources may still be empty, in
 * which case a plain sentence takes the place of the popover. The unverified warning is decided by
 * its own flag, not by the references. A reference with status YOK reads "tanımsız"; another shows
 * its value, or a dash if it has none, followed by its state.
 */
function ParameterRefs({ item: { sources, unverified, parameterRefs } }: { item: ComplianceItem }) {
  return (
    <div className="flex flex-wrap items-center gap-2 text-xs">
      {sources.length ? (
        <ProvenancePopover title="Bu testte kullanılan yasal parametreler" sources={sources}>
          <Button size="sm" variant="outline">
            Kullanılan parametreler ({sources.length})
          </Button>
        </ProvenancePopover>
      ) : (
        'Tanımlı parametre kullanılmadı'
      )}
      {unverified && (
        <StatusBadge
          tone="warning"
          label="Doğrulanmamış parametreyle"
          description="Bu testin kullandığı parametrelerden en az biri kaynağı belirsiz (Doğrulanmalı) durumdaydı; adı aşağıdaki parametre etiketinde yazılıdır. Yerleşik, paket ve kullanıcı düzenlemesi parametreler bu uyarıyı üretmez."
        />
      )}
      {parameterRefs.map((ref) => (
        <button
          key={ref.code}
          type="button"
          title="Parametreler ekranında aç"
          className="flex items-center gap-1 rounded-full border px-2 py-0.5 text-muted"
          onClick={() => openScreen(PARAMETERS, { kod: ref.code })}
        >
          {ref.code}{' '}
          {ref.status === 'YOK'
            ? 'tanımsız'
            : `${ref.value ? usedParameterText({ code: ref.code, value: ref.value }) : '—'} · ${parameterRefStateText(ref)}`}
          <ExternalLinkIcon aria-hidden className="size-3" />
        </button>
      ))}
    </div>
  );
}
