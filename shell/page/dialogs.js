// The boxes that the shell draws itself: over the program's page, or alone in a window of their own.
if (self === top) {
  /** @param {string} tag @param {string} className @param {(Node | string)[]} children */
  const draw = (tag, className, ...children) => {
    const element = document.createElement(tag);
    element.className = className;
    element.append(...children);
    return element;
  };

  /**
   * Shows a box until one of its buttons is pressed. Escape presses the cancel button, Enter in a field the default one.
   * @param {string} title @param {readonly Node[]} content @param {readonly string[]} labels
   * @param {{ defaultButton: number; cancelButton: number }} choice @returns {Promise<number>}
   */
  const show = (title, content, labels, { defaultButton, cancelButton }) => {
    const dialog = document.createElement('dialog');
    const buttons = labels.map((label, index) => {
      const button = document.createElement('button');
      // Enter presses the first button that sends the form.
      button.type = index === defaultButton ? 'submit' : 'button';
      // The button's index travels as a string in the box's return value, and the close listener
      // turns it back into a number.
      button.onclick = () => dialog.close(button.value);
      button.value = String(index);
      button.autofocus = index === defaultButton;
      button.className = index === defaultButton ? 'main' : '';
      button.append(label);
      return button;
    });
    const form = document.createElement('form');
    // With this method, sending the form closes the box and requests nothing, so Enter in a field
    // never loads a page.
    form.method = 'dialog';
    form.append(draw('h1', '', title), ...content, draw('footer', '', ...buttons));
    // Escape closes the box without a value, so the cancel button's index is laid down beforehand
    // and stays as the answer.
    dialog.returnValue = String(cancelButton);
    dialog.append(form);
    document.body.append(dialog);
    dialog.showModal();
    return new Promise((resolve) => {
      // Whatever closes the box ends here. The box leaves the document first, then the keyboard
      // goes back to the program's page.
      dialog.addEventListener('close', () => {
        dialog.remove();
        document.querySelector('iframe')?.focus();
        resolve(Number(dialog.returnValue));
      });
    });
  };

  globalThis.shellMessage = ({ kind, title, message, detail, buttons, defaultButton = 0, cancelButton }) => {
    const text = draw('div', `text ${kind}`, draw('p', 'message', message));
    if (detail) text.append(draw('p', 'detail', detail));
    // Without a cancel button of its own, the last one counts: for two buttons Escape gives 1.
    return show(title, [text], buttons, { defaultButton, cancelButton: cancelButton ?? buttons.length - 1 });
  };

  globalThis.shellFiles = async ({ kind, title, folder, entries, name, filters, filter }) => {
    const list = document.createElement('select');
    list.size = 12;
    list.multiple = kind === 'open-many';
    list.ariaLabel = folder;
    list.append(
      ...entries.map((entry) => new Option(`${entry.isFolder ? '📁' : '📄'} ${entry.name}`, entry.name)),
    );
    // Read on demand, since the choice changes while the box is open. The values are the bare
    // names, without the drawn sign.
    const chosen = () => [...list.selectedOptions].map((option) => option.value);

    const nameField = document.createElement('input');
    nameField.placeholder =
      kind === 'folder' ? 'Yeni klasörün adı (isteğe bağlı)' : 'Dosya adı ya da tam yolu';
    nameField.value = name;
    // A chosen file fills the name field. If only folders are chosen, the opening kinds empty it,
    // while the other kinds keep what was typed.
    list.onchange = () => {
      const [first] = entries.filter((entry) => !entry.isFolder && chosen().includes(entry.name));
      if (first || kind.startsWith('open')) nameField.value = first?.name ?? '';
    };
    const filterField = document.createElement('select');
    filterField.ariaLabel = 'Dosya türü';
    filterField.append(...filters.map((label, index) => new Option(label, String(index))));
    filterField.value = String(filter);

    const parts = [draw('p', 'detail', folder), list, nameField];
    if (filters.length > 1) parts.push(filterField);
    const accept = kind === 'save' ? 'Kaydet' : 'Seç';
    const labels = ['Üst klasör', 'Vazgeç', accept];
    const pressed = show(title, parts, labels, { defaultButton: 2, cancelButton: 1 });
    // Closes with 3, one past the last button, which the table of actions below reads as 'enter'.
    const finish = () => list.closest('dialog')?.close(String(labels.length));
    list.ondblclick = finish;
    // Enter in a list doesn't send the form, so it is handled here, and only when something is
    // chosen.
    list.onkeydown = ({ key }) => {
      if (key === 'Enter' && list.value) finish();
    };
    // Another filter needs other entries. The choice is dropped first, so the answer carries
    // 'enter', no chosen names and the new filter's index.
    filterField.onchange = () => {
      list.value = '';
      finish();
    };
    // The order follows the labels: 0 goes up, 1 cancels, 2 accepts, and 3 comes from a double
    // click, Enter in the list or a new filter.
    const action = /** @type {const} */ (['up', 'cancel', 'accept', 'enter'])[await pressed];
    return {
      action: action ?? 'cancel',
      chosen: chosen(),
      name: nameField.value.trim(),
      filter: Number(filterField.value || 0),
    };
  };

  globalThis.shellCover = (isCovered) => {
    // An inert body takes neither mouse nor keyboard. It has to be freed before the frame in it
    // can be focused again.
    document.body.inert = isCovered;
    if (!isCovered) document.querySelector('iframe')?.focus();
  };

  globalThis.shellBoxSize = () => {
    // With no box drawn, both measures are 0.
    const { width = 0, height = 0 } = document.querySelector('dialog')?.getBoundingClientRect() ?? {};
    return { width, height };
  };
}
