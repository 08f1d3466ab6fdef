/*
 * Lists the legal parameters a result was calculated with, each with its value, validity, basis
 * and status. Every row has a button into the parameter ledger, which carries the code along and,
 * when no valid version exists, also asks for a new entry. The ledger's route is exported from
 * here for other panels to use.
 */
import { ExternalLink, Plus } from 'lucide-react';
import { openScreen } from '#kit/page/open-screen.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import {
  type HesapParameterUse,
  type HesapSonuc,
  PARAMETER_STATUS_TEXTS,
  parameterValueText,
} from '#shared/karar/hesap/result.ts';
import { formatDate } from '#shared/text/dates.ts';
import { CardSection } from '../../form/fields.tsx';

export const LEDGER_ROUTE = '/uyum/yasal-parametreler';

/**
 * Keyed by parameter status; a new status needs a tone here as well as a text in
 * PARAMETER_STATUS_TEXTS.
 */
const TONES = { onayli: 'success', dogrulanmali: 'warning', yok: 'danger' } as const;

/**
 * A null value means no version applied on the calculation date, so no dates are formatted. A
 * version without validTo is open-ended and shows its start date alone.
 */
const versionText = ({ code, value, validFrom, validTo, basis }: HesapParameterUse) =>
  value === null
    ? 'Bu kod için hesap tarihinde geçerli sürüm yok.'
    : `Değer ${parameterValueText({ code }, value)} · yürürlük ${formatDate(validFrom)}${validTo ? ` – ${formatDate(validTo)}` : ''} · ${basis ?? ''}`;

export function ParameterList({ result: { parameters } }: { result: HesapSonuc }) {
  if (!parameters.length) return null;
  return (
    <CardSection
      title="Kullanılan yasal parametreler"
      description="Oranlar Mevzuat > Hesaplayıcılar > Parametreler defterinden hesap tarihinde geçerli sürümle okunur; defter güncel değilse hesap Doğrulanmalı yazar."
    >
      <ul className="grid gap-3">
        {parameters.map((use) => {
          // The key below joins code and validFrom, because one calculation can use two versions
          // of the same code.
          const { code, name, validFrom, status } = use;
          // Decides the button's text, icon and query together. Spreading false adds nothing, so
          // yeni is sent only for a missing parameter.
          const lacking = status === 'yok';
          return (
            <li key={`${code}:${validFrom}`} className="flex flex-wrap items-center gap-2">
              <div className="min-w-48 flex-1">
                {name} <span className="font-mono text-muted text-xs">{code}</span>
                <p className="text-muted text-sm">{versionText(use)}</p>
              </div>
              <StatusBadge label={PARAMETER_STATUS_TEXTS[status]} tone={TONES[status]} />
              <Button
                size="sm"
                variant="outline"
                onClick={() => openScreen(LEDGER_ROUTE, { kod: code, ...(lacking && { yeni: 'evet' }) })}
              >
                {lacking ? <Plus /> : <ExternalLink />}
                {lacking ? 'Parametreyi ekle' : 'Defterde aç'}
              </Button>
            </li>
          );
        })}
      </ul>
    </CardSection>
  );
}
