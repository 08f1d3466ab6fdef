import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { notifyError } from '#kit/messages/toasts.ts';
import { call } from '#renderer/app/api/call.ts';
import type {
  AcceptedSuggestion,
  AnalysisDraft,
  DraftOfKind,
} from '#shared/karar/yatirim/analysis/inputs.ts';
import type { YatirimResult } from '#shared/karar/yatirim/analysis/results.ts';
import { valueText } from '#shared/karar/yatirim/document/case-document.ts';
import type { YatirimKind } from '#shared/karar/yatirim/kinds.ts';
import { decimalTextToMinor, type FieldErrorMap, fieldErrorsOf } from '../../form/convert.ts';
import type { KararScope } from '../../form/scope.ts';
import { acceptedOf, type Badges, badgeOf, badgesFrom } from './badges.ts';
import { inputOf, type ToolDefinition, type ToolForm } from './definition.ts';
import type { OpenedCase } from './opened-case.ts';
import { amount, keyOf, pct, readerOf, type Values } from './values.ts';

export interface Calculation {
  result: YatirimResult;
  analysis: AnalysisDraft;
  /** Of the form that was calculated. */
  key: string;
  /** Made by itself, for the case that was opened. */
  fromCase: boolean;
}

const onFormFields = (errors: FieldErrorMap): FieldErrorMap =>
  Object.fromEntries(
    Object.entries(errors).map(([path, message]) => [
      path.replace(/^analysis\.input\.|Minor\b/g, ''),
      message,
    ]),
  );

interface Entries {
  typed: Values;
  badges: Badges;
}

/** The form of a tool and its last calculation. */
export function useYatirimTool<Kind extends YatirimKind>(
  tool: ToolDefinition<Kind>,
  opened: OpenedCase,
  scope: KararScope,
) {
  const blank = { typed: tool.defaults, badges: {} };
  const own = useKeptEntries<Entries>(`karar.${tool.kind}`, blank);
  const ofCase = useKeptEntries<Entries>(`karar.${tool.kind}.${opened.key}`, blank);
  const [{ typed, badges }, setEntries, { kept, begin }] = opened.key ? ofCase : own;
  const [errors, setErrors] = useState<FieldErrorMap>({});
  const [last, setLast] = useState<Calculation | null>(null);
  const [calculating, setCalculating] = useState(false);
  const latest = useRef(0);
  const currency = typed.currency ?? scope.defaultCurrency;
  const values = { ...typed, currency };

  async function calculate(analysis: AnalysisDraft | null, key: string, fromCase = false) {
    if (!analysis) return;
    const number = ++latest.current;
    setCalculating(true);
    try {
      const result = await call('yatirim.hesapla', { companyId: scope.companyId, analysis });
      if (number === latest.current) setLast({ result, analysis, key, fromCase });
    } catch (error) {
      setErrors(onFormFields(fieldErrorsOf(error)));
      notifyError(error);
    } finally {
      setCalculating(false);
    }
  }

  function forgetResult() {
    latest.current++;
    setErrors({});
    setLast(null);
  }

  function entriesOf(input: DraftOfKind<Kind>): Entries {
    const next = { ...tool.defaults, ...tool.valuesFrom(input), currency: input.currency };
    return { typed: next, badges: badgesFrom(input.suggestions ?? [], next) };
  }

  const fillFromCase = useEffectEvent(() => {
    const analysis = opened.caseData?.analysis ?? null;
    const input = inputOf(analysis, tool.kind);
    if (!input) return;
    forgetResult();
    const entries = entriesOf(input);
    if (!kept) begin(entries);
    void calculate(analysis, keyOf(entries.typed), true);
  });
  useEffect(() => {
    if (opened.key) fillFromCase();
  }, [opened.key]);

  const set = (change: Values, marks: Badges = {}) =>
    setEntries((before) => ({
      typed: { ...before.typed, ...change },
      badges: { ...before.badges, ...marks },
    }));
  const form: ToolForm = {
    values,
    currency,
    errors,
    badges,
    set,
    accept(field, offer, also) {
      const { value, unit } = offer.figure;
      if (value === null) return;
      const text = unit === 'para' ? amount(decimalTextToMinor(value)) : pct(value);
      set(
        { ...also, [field]: text },
        { [field]: badgeOf(field, offer, text, valueText(offer.figure, currency), currency) },
      );
    },
    convert() {
      const read = readerOf(values);
      const suggestions: AcceptedSuggestion[] = [];
      const analysis = tool.toAnalysis(read, { currency, suggestions });
      // Only now it is known which fields the analysis rests on.
      suggestions.push(...acceptedOf(badges, values).filter(({ field }) => read.taken.has(field)));
      setErrors(read.errors);
      return Object.keys(read.errors).length ? null : analysis;
    },
  };

  return {
    form,
    last,
    stale: last !== null && last.key !== keyOf(values),
    calculating,
    calculate: () => calculate(form.convert(), keyOf(values)),
    fillSample() {
      opened.open();
      forgetResult();
      own[1](entriesOf(tool.sample));
    },
    clear() {
      opened.open();
      forgetResult();
      own[2].begin(blank);
    },
  };
}
