import type { AnyRouter, ParsedLocation } from '@tanstack/react-router';
import { isRecordId } from '../api/call.ts';
import { findRoute } from '../routes/registry.ts';
import { ALL_COMPANIES } from './app-context.ts';

/** The top bar's company, once one is known. */
let selected: string | undefined;

export function noteCompany(id: string | undefined): void {
  selected = id;
}

/** The address without the ids of records, whatever they are called there; undefined where it names none. */
function withoutRecords({ pathname, search }: Pick<ParsedLocation, 'pathname' | 'search'>) {
  if (findRoute(pathname)?.sharedRecords) return;
  const entries = Object.entries(search);
  const kept = entries.filter(([, value]) => !isRecordId(value));
  if (kept.length < entries.length) return { to: pathname, search: Object.fromEntries(kept), replace: true };
}

/**
 * Takes the ids of records out of the screen's address; tabs and other words stay. What is open belongs to the company
 * that was chosen, and must not be changed under another one's name.
 */
export async function leaveRecords({ state, navigate }: AnyRouter): Promise<void> {
  const address = withoutRecords(state.location);
  if (address) await navigate(address);
}

/**
 * The same for a step back to what was opened in another company: where it leads instead. `openedIn` keeps the company of
 * each step of the window's history.
 */
export function withoutForeignRecords(location: ParsedLocation, openedIn: Map<string, string>) {
  const { __TSR_key: step } = location.state;
  if (step === undefined || selected === undefined) return;
  if (!openedIn.has(step)) openedIn.set(step, selected);
  if (selected !== ALL_COMPANIES && openedIn.get(step) !== selected) return withoutRecords(location);
}
