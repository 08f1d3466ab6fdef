// The bridge: the page's only way to the main process.
{
  const LONGEST_NAME = 100;
  /** @type {Set<{ event: string, callback: (payload: unknown) => void }>} */
  const listeners = new Set();
  channel.onEvent((name, payload) => {
    for (const { event, callback } of listeners)
      if (event === name)
        try {
          callback(payload);
        } catch (error) {
          // It keeps the event from nobody else.
          reportError(error);
        }
  });

  const zv = Object.freeze({
    /** @param {unknown} name @param {unknown} [payload] @param {{ gecici?: unknown, work?: unknown }} [context] */
    invoke(name, payload = {}, context) {
      if (typeof name !== 'string' || name.length > LONGEST_NAME)
        return Promise.resolve({ ok: false, error: { code: 'DOGRULAMA', message: 'İşlem adı geçersiz.' } });
      const added = {
        ...(context?.gecici === true && { gecici: true }),
        ...(typeof context?.work === 'string' && { work: context.work }),
      };
      return channel.call({ name, payload, ...(Object.keys(added).length && { context: added }) });
    },
    /** @param {string} event @param {(payload: unknown) => void} callback */
    on(event, callback) {
      const listener = { event, callback };
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  });
  Object.defineProperty(window, 'zv', { value: zv, enumerable: true });
}
