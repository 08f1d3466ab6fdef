import type { Session } from '../engine/connection.ts';
import { type Engine, NoBrowserError } from '../engine/engine.ts';
import type { ShellPage, Size } from '../types.ts';
import { type PageScript, SHELL_WORLD } from './page-scripts.ts';

interface Context {
  frameId: string;
  isShells: boolean;
}

const BLOCKED = 'net::ERR_BLOCKED_BY_ADMINISTRATOR';
const BLOCKED_ADVICE =
  'Kurumunuzun tarayıcı ilkesi programın penceresini engelliyor. Bilgi işlem sorumlunuzdan URLAllowlist ilkesine app.zv.invalid adresini eklemesini isteyin ya da bu ilkeye bağlı olmayan bir Chromium, Chrome veya Edge kurun.';

/** The page of one engine: knows its frames and runs scripts in them. */
export class Page implements ShellPage {
  readonly engine: Engine;
  readonly session: Session;
  readonly targetId: string;
  readonly #contexts = new Map<number, Context>();
  readonly #addresses = new Map<string, string>();
  readonly #onClosed: (() => void)[] = [];
  #closed = false;
  #crashed = false;
  /** Fails when the page's process ends: the engine never answers what was asked of it. */
  #lost = Promise.withResolvers<never>();

  constructor(engine: Engine) {
    const { session, targetId } = engine.page;
    this.engine = engine;
    this.session = session;
    this.targetId = targetId;
    session.on('Runtime.executionContextCreated', ({ context: { id, name, auxData } }) => {
      if (auxData?.isDefault || name === SHELL_WORLD)
        this.#contexts.set(id, { frameId: auxData?.frameId, isShells: name === SHELL_WORLD });
    });
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      this.#contexts.delete(executionContextId);
    });
    session.on('Runtime.executionContextsCleared', () => this.#contexts.clear());
    session.on('Page.frameNavigated', ({ frame }) => this.#addresses.set(frame.id, frame.url));
    session.on('Page.frameDetached', ({ frameId }) => this.#addresses.delete(frameId));
    session.on('Inspector.targetCrashed', () => {
      this.#crashed = true;
      this.#lost.promise.catch(() => {});
      this.#lost.reject(new Error('Sayfanın süreci beklenmedik biçimde sona erdi.'));
    });
    session.on('Inspector.targetReloadedAfterCrash', () => {
      this.#crashed = false;
      this.#lost = Promise.withResolvers();
    });
    engine.pageClosed.then(() => {
      this.#closed = true;
      for (const listener of this.#onClosed) listener();
    });
  }

  /** Scripts run before those of every document that the page loads from now on. */
  async watch(scripts: readonly PageScript[]): Promise<void> {
    const { session } = this;
    await Promise.all([
      session.send('Page.enable'),
      session.send('Inspector.enable'),
      session.send('Runtime.enable'),
      // Otherwise the engine reads all of a script again for the first error that is made in it, thrown or not.
      session.send('Runtime.setMaxCallStackSizeToCapture', { size: 0 }),
      session.send('Runtime.addBinding', { name: 'shellSend', executionContextName: SHELL_WORLD }),
      ...scripts.map((script) => session.send('Page.addScriptToEvaluateOnNewDocument', script)),
    ]);
  }

  get closed(): boolean {
    return this.#closed;
  }

  /** The page's process has ended; nothing can be drawn or run until it is loaded anew. */
  get crashed(): boolean {
    return this.#crashed;
  }

  get mainFrame(): string {
    return this.targetId;
  }

  addressOf(frameId: string): string {
    return this.#addresses.get(frameId) ?? '';
  }

  frameOf(contextId: number): string | undefined {
    return this.#contexts.get(contextId)?.frameId;
  }

  run<T = unknown>(script: string, frame?: string): Promise<T> {
    return this.evaluate<T>(script, frame ? this.#frameAt(frame) : this.mainFrame);
  }

  #frameAt(part: string): string {
    for (const [frameId, address] of this.#addresses) if (address.includes(part)) return frameId;
    throw new Error(`Sayfada böyle bir çerçeve yok: ${part}`);
  }

  async evaluate<T>(expression: string, frameId: string): Promise<T> {
    const answer = this.session.send('Runtime.evaluate', {
      expression,
      contextId: this.#requireContext(frameId, false),
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    const { result, exceptionDetails } = await Promise.race([answer, this.#lost.promise]);
    if (exceptionDetails)
      throw new Error(exceptionDetails.exception?.description ?? String(exceptionDetails.exception?.value));
    return result.value;
  }

  /** Hands something to the shell's own scripts without waiting for what they make of it. */
  async tellShell(contextId: number, name: string, ...args: readonly (string | number)[]): Promise<void> {
    const expression = `${name}(${args.map((value) => JSON.stringify(value)).join()})`;
    await this.session.send('Runtime.evaluate', { expression, contextId });
  }

  /** Calls a function that the shell's own scripts keep in the window's outermost document. */
  async callShell<T>(name: string, ...args: readonly unknown[]): Promise<T> {
    const { result, exceptionDetails } = await this.session.send('Runtime.callFunctionOn', {
      functionDeclaration: `function (...args) { return ${name}(...args); }`,
      arguments: args.map((value) => ({ value })),
      executionContextId: this.#requireContext(this.targetId, true),
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? name);
    return result.value;
  }

  /** The world of the page's own scripts in a frame, or that of the shell's; none while the frame is loading. */
  contextOf(frameId: string, isShells: boolean): number | undefined {
    for (const [id, context] of this.#contexts)
      if (context.frameId === frameId && context.isShells === isShells) return id;
    return undefined;
  }

  #requireContext(frameId: string, isShells: boolean): number {
    const id = this.contextOf(frameId, isShells);
    if (!id) throw new Error('Sayfa yükleniyor.');
    return id;
  }

  /** false when another page, still on its way, kept this one out. */
  async goTo(url: string): Promise<boolean> {
    const { errorText } = await this.session.send('Page.navigate', { url });
    // The window is still out of sight, and would stay there for good.
    if (errorText === BLOCKED) throw new NoBrowserError(BLOCKED_ADVICE);
    return !errorText;
  }

  async reload(): Promise<void> {
    const loaded = this.nextLoad(this.mainFrame);
    await this.session.send('Runtime.evaluate', {
      expression: 'location.reload()',
      contextId: this.#requireContext(this.mainFrame, false),
    });
    await loaded;
  }

  nextLoad(frameId: string): Promise<void> {
    return new Promise((resolve) => {
      const listen = (event: { frameId: string }) => {
        if (event.frameId !== frameId) return;
        this.session.off('Page.frameStoppedLoading', listen);
        resolve();
      };
      this.session.on('Page.frameStoppedLoading', listen);
    });
  }

  async capturePng(): Promise<Uint8Array> {
    const { data } = await this.session.send('Page.captureScreenshot', { format: 'png' });
    return Buffer.from(data, 'base64');
  }

  /** Brings a window that was started off the screen into its middle. */
  async comeIntoView(): Promise<void> {
    if (this.engine.isOffScreen) await this.placeInMiddle({});
  }

  async placeInMiddle(size: Partial<Size>): Promise<void> {
    const [{ windowId, bounds }, screen] = await Promise.all([
      this.window(),
      // With several displays it may be another than the one at 0, 0.
      this.run<Size & { left: number; top: number }>(
        '({ left: screen.availLeft, top: screen.availTop, width: screen.availWidth, height: screen.availHeight })',
      ),
    ]);
    const width = Math.min(size.width ?? bounds.width ?? screen.width, screen.width);
    const height = Math.min(size.height ?? bounds.height ?? screen.height, screen.height);
    const left = screen.left + Math.round((screen.width - width) / 2);
    const top = screen.top + Math.round((screen.height - height) / 2);
    await this.engine.root.send('Browser.setWindowBounds', {
      windowId,
      bounds: { left, top, width, height },
    });
  }

  async focus(): Promise<void> {
    const { windowId, bounds } = await this.window();
    if (bounds.windowState === 'minimized')
      await this.engine.root.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
    await this.session.send('Page.bringToFront');
  }

  window() {
    return this.engine.root.send('Browser.getWindowForTarget', { targetId: this.targetId });
  }

  close(): Promise<void> {
    return this.engine.close();
  }

  onClosed(listener: () => void): void {
    if (this.#closed) listener();
    else this.#onClosed.push(listener);
  }
}
