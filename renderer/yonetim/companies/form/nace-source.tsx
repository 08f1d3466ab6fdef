/*
 * Tells where the company's stored code came from, and can swap that text for a suggestion box
 * filled from the company's own values. One local flag switches between the two: the button raises
 * it, confirming or cancelling lowers it. A renewed confirmation therefore takes the same write
 * path as a new code.
 */
import { useState } from 'react';
import { Notice } from '#kit/fields/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { Button } from '#kit/primitives/button.tsx';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { NACE_SOURCE_LABELS } from '#shared/sirket/companies/nace.ts';
import { naceSourceView } from '#shared/sirket/companies/nace-source.ts';
import { buildNaceSuggestion } from '#shared/sirket/companies/nace-suggestion.ts';
import { NaceOnerisi } from './nace-suggestion-box.tsx';

interface Props {
  company: Company;
  onConfirmed(company: Company): void;
}

/** Where the card's NACE code comes from. A source without a confirmation or an edition can be confirmed anew. */
export function NaceKaynagi({ company, onConfirmed }: Props) {
  const [asking, setAsking] = useState(false);
  const { text, warnings, approved, classification } = naceSourceView(company, null);
  const { naceCode, naceSource } = company;
  // Stands below `useState`, because hooks have to run on each render, also for a company without
  // a code.
  if (!naceCode) return null;
  // The source is tested along with the flag because the suggestion and its label lookup need one.
  // Should the source vanish while the box is open, the plain text returns.
  if (naceSource && asking)
    return (
      <NaceOnerisi
        companyId={company.id}
        companyVersion={company.version}
        suggestion={buildNaceSuggestion({
          code: naceCode,
          name: null,
          evidence: null,
          source: naceSource,
          detail: company.naceSourceDetail ?? NACE_SOURCE_LABELS[naceSource],
          classification,
          confidence: 'orta',
          warnings: [],
          fileId: company.naceSourceFileId,
          company,
        })}
        onConfirmed={(confirmed) => {
          // Lowering the flag unmounts the box, and with it the edition and consent chosen there;
          // the next opening starts from the company's values again.
          setAsking(false);
          onConfirmed(confirmed);
        }}
        onCancel={() => setAsking(false)}
      />
    );
  return (
    <div className="grid gap-2 text-muted text-xs">
      <p>{text}</p>
      {warnings.map(
        eachText((warning, key) => (
          <Notice key={key} tone="warning">
            {warning}
          </Notice>
        )),
      )}
      {naceSource && !(approved && classification) && (
        <Button variant="outline" size="sm" className="justify-self-start" onClick={() => setAsking(true)}>
          Kaynağı yeniden onayla
        </Button>
      )}
    </div>
  );
}
