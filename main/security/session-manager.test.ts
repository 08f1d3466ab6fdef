/*
 * Drives a `SessionManager` with a clock that moves only when a test says so, and collects the
 * names of the events it emits. The tests run synchronously, so the idle timer gets no chance to
 * fire: a session locks here because something asked about the lock.
 */
import { expect, test } from 'vitest';
import type { SessionUser } from '#shared/access/session-user.ts';
import { SessionManager } from './session-manager.ts';

const ada: SessionUser = {
  id: 'ada',
  username: 'ada',
  displayName: 'Ada',
  role: 'sahip',
  permissions: [],
  allCompanies: true,
  companyIds: [],
  modules: [],
  mustChangePassword: false,
  previousLoginAt: null,
};
const can: SessionUser = { ...ada, id: 'can' };

function manager() {
  const events: string[] = [];
  let minutes = 0;
  const sessions = new SessionManager({
    clock: () => new Date(minutes * 60_000),
    emit: (event) => void events.push(event),
  });
  const pass = (more: number) => {
    minutes += more;
  };
  return { sessions, events, pass };
}

test('a session locks itself after the idle minutes; activity delays the lock but never opens it', () => {
  const { sessions, events, pass } = manager();
  sessions.setIdleLockMinutes(10);
  sessions.start(ada);
  pass(9);
  // Activity at minute 9 moves the lock to minute 19, so the session is still open at 18.
  sessions.touch();
  pass(9);
  expect(sessions.isLocked()).toBe(false);
  pass(1);
  // At minute 19 no time is left. `touch` looks at the lock before it records anything, so it
  // locks the session instead of extending it.
  sessions.touch();
  expect(sessions.isLocked()).toBe(true);
  expect(sessions.current()).toBe(ada);
  expect(events).toEqual(['session.locked']);
  sessions.unlock();
  pass(9);
  expect(sessions.isLocked()).toBe(false);
  // The computer's clock was a day ahead.
  pass(-24 * 60);
  // The last activity was at minute 19 and the clock now shows -1412. Unless the activity is
  // pulled back to the present, the lock would be 1441 minutes away instead of 10.
  expect(sessions.isLocked()).toBe(false);
  pass(10);
  expect(sessions.isLocked()).toBe(true);
});

test('only the session of that user is revoked or refreshed, and every sign-in has an identity of its own', () => {
  const { sessions, events } = manager();
  sessions.start(ada);
  const first = sessions.identity();
  expect(sessions.revokeUser('can', 'yetki_degisti')).toBe(false);
  sessions.refreshUser(can);
  expect(sessions.current()).toBe(ada);
  // Starting again replaces the open session without an event, which is why only one
  // `session.ended` is expected at the end.
  sessions.start(ada);
  expect(sessions.identity()).not.toBe(first);
  expect(sessions.revokeUser('ada', 'yetki_degisti')).toBe(true);
  expect([sessions.current(), sessions.identity(), events]).toEqual([null, null, ['session.ended']]);
});

test('a challenge is found until it expires or is dropped', () => {
  const { sessions, pass } = manager();
  const found = (id: string) => sessions.findChallenge((challenge) => challenge.id === id) !== undefined;
  const [early, late] = [sessions.createChallenge('ada', 60_000), sessions.createChallenge('ada', 180_000)];
  // The early challenge expires at exactly this moment, and one whose time is reached no longer
  // counts as open. The late one has two minutes left.
  pass(1);
  expect([found(early.id), found(late.id)]).toEqual([false, true]);
  sessions.dropChallenges('ada');
  expect(found(late.id)).toBe(false);
});
