import { randomUUID } from 'node:crypto';
import type { SessionUser } from '#shared/access/session-user.ts';
import { IDLE_LOCK_DEFAULT_MINUTES } from '#shared/access/sign-in.ts';

const MS_PER_MINUTE = 60_000;

/** Why a session ended. */
export type SessionEndReason =
  'cikis' | 'kullanici_kapatildi' | 'kilit_hatasi' | 'geri_yukleme' | 'yetki_degisti' | 'oturum_dusuruldu';

/** What the second step of a sign-in does to this computer's remembered device. */
export type PendingSecondStep =
  { kind: 'parola'; days: number | null } | { kind: 'hatirlanan'; tokenId: string };

/** A sign-in that waits for its second factor. */
export interface Challenge {
  readonly id: string;
  readonly userId: string;
  readonly expiresAt: number;
  readonly pending: PendingSecondStep;
}

interface Session {
  readonly identity: string;
  readonly remembered: boolean;
  user: SessionUser;
  locked: boolean;
  lastActivity: number;
}

export interface SessionManagerOptions {
  clock?: () => Date;
  emit?: (event: 'session.locked' | 'session.ended', payload: Record<string, unknown>) => void;
  /** Hears when the session is locked and when that is over. */
  onLock?: (locked: boolean) => void;
  /** Runs before the user of a new session makes his first call. */
  onStart?: (userId: string) => void;
}

/** The one session of the program: the person in front of its window. Nothing of it is stored. */
export class SessionManager {
  readonly #clock: () => Date;
  readonly #emit: NonNullable<SessionManagerOptions['emit']>;
  readonly #onStart: NonNullable<SessionManagerOptions['onStart']>;
  readonly #onLock: NonNullable<SessionManagerOptions['onLock']>;
  readonly #challenges = new Map<string, Challenge>();
  #afterSession: (() => void)[] = [];
  #session: Session | null = null;
  #idleLockMs = IDLE_LOCK_DEFAULT_MINUTES * MS_PER_MINUTE;
  #idleTimer: NodeJS.Timeout | undefined;

  constructor({
    clock = () => new Date(),
    emit = () => {},
    onStart = () => {},
    onLock = () => {},
  }: SessionManagerOptions = {}) {
    this.#clock = clock;
    this.#emit = emit;
    this.#onStart = onStart;
    this.#onLock = onLock;
  }

  setIdleLockMinutes(minutes: number): void {
    this.#idleLockMs = minutes * MS_PER_MINUTE;
    this.#watchIdleTime();
  }

  /** `remembered`: the computer vouched for the user, who gave neither a password nor a code. */
  start(user: SessionUser, { remembered = false } = {}): void {
    this.#closeSession();
    this.#onStart(user.id);
    this.#session = { identity: randomUUID(), remembered, user, locked: false, lastActivity: this.#now() };
    this.#onLock(false);
    this.#watchIdleTime();
  }

  end(reason: SessionEndReason): void {
    if (!this.#session) return;
    this.#closeSession();
    clearTimeout(this.#idleTimer);
    this.#emit('session.ended', { reason });
  }

  /** Runs the step once the open session is over, however it ends. */
  afterSession(step: () => void): void {
    this.#afterSession.push(step);
  }

  #closeSession(): void {
    this.#session = null;
    const steps = this.#afterSession;
    this.#afterSession = [];
    for (const step of steps) step();
  }

  lock(): void {
    if (!this.#session || this.#session.locked) return;
    this.#session.locked = true;
    this.#onLock(true);
    clearTimeout(this.#idleTimer);
    this.#emit('session.locked', {});
  }

  unlock(): void {
    if (!this.#session) return;
    this.#session.locked = false;
    this.#onLock(false);
    this.#session.lastActivity = this.#now();
    this.#watchIdleTime();
  }

  /** Records activity; a locked session stays locked. */
  touch(): void {
    if (this.#session && !this.isLocked()) this.#session.lastActivity = this.#now();
  }

  isLocked(): boolean {
    this.#lockWhenIdle();
    return this.#session?.locked ?? false;
  }

  /** The last look at the lock, before the data is closed; a timer would ask it later and hold it in memory. */
  stopWatching(): void {
    this.#lockWhenIdle();
    clearTimeout(this.#idleTimer);
  }

  /** The signed-in user, also while the session is locked. */
  current(): SessionUser | null {
    return this.#session?.user ?? null;
  }

  /** Differs for every session started; null without one. */
  identity(): string | null {
    return this.#session?.identity ?? null;
  }

  /** Whether the open session began without a password or a second factor. */
  isRemembered(): boolean {
    return this.#session?.remembered ?? false;
  }

  refreshUser(user: SessionUser): void {
    if (this.#session?.user.id === user.id) this.#session.user = user;
  }

  /** Ends the session when it belongs to this user; tells whether it did. */
  revokeUser(userId: string, reason: SessionEndReason): boolean {
    if (!this.isUserOnline(userId)) return false;
    this.end(reason);
    return true;
  }

  isUserOnline(userId: string): boolean {
    return this.#session?.user.id === userId;
  }

  createChallenge(
    userId: string,
    lifetimeMs: number,
    pending: PendingSecondStep = { kind: 'parola', days: null },
  ): Challenge {
    const now = this.#now();
    for (const { id, expiresAt } of this.#challenges.values())
      if (expiresAt <= now) this.#challenges.delete(id);
    const challenge: Challenge = { id: randomUUID(), userId, expiresAt: now + lifetimeMs, pending };
    this.#challenges.set(challenge.id, challenge);
    return challenge;
  }

  /** The first challenge that is still open and fits. */
  findChallenge(fits: (challenge: Challenge) => boolean): Challenge | undefined {
    const now = this.#now();
    return [...this.#challenges.values()].find((challenge) => challenge.expiresAt > now && fits(challenge));
  }

  dropChallenges(userId: string): void {
    for (const challenge of this.#challenges.values())
      if (challenge.userId === userId) this.#challenges.delete(challenge.id);
  }

  #now(): number {
    return this.#clock().getTime();
  }

  #idleMsLeft(): number {
    if (!this.#session) return Number.POSITIVE_INFINITY;
    const now = this.#now();
    // After the clock was set back the last activity would lie in the future.
    this.#session.lastActivity = Math.min(this.#session.lastActivity, now);
    return this.#session.lastActivity + this.#idleLockMs - now;
  }

  /** Asked at every look at the lock as well: timers stand still while the computer sleeps. */
  #lockWhenIdle(): void {
    if (this.#idleMsLeft() <= 0) this.lock();
  }

  #watchIdleTime(): void {
    clearTimeout(this.#idleTimer);
    this.#lockWhenIdle();
    if (!this.#session || this.#session.locked) return;
    this.#idleTimer = setTimeout(() => this.#watchIdleTime(), Math.max(this.#idleMsLeft(), 1000));
    this.#idleTimer.unref();
  }
}
