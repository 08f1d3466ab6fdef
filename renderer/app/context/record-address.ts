import type { AnyRouter } from '@tanstack/react-router';
import { isRecordId } from '../api/call.ts';
import { findRoute } from '../routes/registry.ts';

/**
 * Takes the ids of records out of the screen's address, whatever they are called there; tabs and other words stay. What
 * is open belongs to the company that was chosen, and must not be changed under another one's name.
 */
export async function leaveRecords({ state, navigate }: AnyRouter): Promise<void> {
  if (findRoute(state.location.pathname)?.sharedRecords) return;
  const entries = Object.entries(state.location.search);
  const kept = entries.filter(([, value]) => !isRecordId(value));
  if (kept.length < entries.length)
    await navigate({ to: state.location.pathname, search: Object.fromEntries(kept), replace: true });
}
