// What the program borrows from the engine: its clipboard and its picture formats.
if (self === top) {
  // The copy command raises a copy event, and the listener, there only for that moment, puts the
  // text in place of the selection.
  globalThis.shellCopy = (text) => {
    /** @param {ClipboardEvent} event */
    const give = (event) => {
      event.clipboardData?.setData('text/plain', text);
      // Unless the default is prevented, the browser copies the selection and ignores the text set
      // here.
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    addEventListener('copy', give, true);
    // The event runs within this call, so the listener can go right after it.
    const copied = document.execCommand('copy');
    removeEventListener('copy', give, true);
    return copied;
  };

  /** @param {string} base64 */
  const read = (base64) =>
    createImageBitmap(new Blob([Uint8Array.from(atob(base64), (byte) => byte.charCodeAt(0))]));

  /** @param {Blob} blob @returns {Promise<string>} */
  const write = (blob) =>
    new Promise((resolve) => {
      const reader = new FileReader();
      // Cuts the data URL after its first comma: 'data:image/png;base64,AAAA' becomes 'AAAA'.
      reader.onload = () => resolve(String(reader.result).replace(/^[^,]*,/, ''));
      reader.readAsDataURL(blob);
    });

  globalThis.shellPictureSize = async (base64) => {
    // Bytes that can't be decoded give null instead of an error.
    const picture = await read(base64).catch(() => null);
    return picture && { width: picture.width, height: picture.height };
  };

  globalThis.shellDrawPicture = async (base64, { x, y, width, height }, size, type, quality) => {
    // The canvas has the wanted size, so drawing cuts and scales in one step.
    const canvas = new OffscreenCanvas(size.width, size.height);
    const context = canvas.getContext('2d');
    if (!context) throw new Error('Resim çizilemedi.');
    context.imageSmoothingQuality = 'high';
    context.drawImage(await read(base64), x, y, width, height, 0, 0, size.width, size.height);
    return write(await canvas.convertToBlob({ type, quality }));
  };
}
