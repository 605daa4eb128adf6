// While the learn page shows its caption help, the sentence list stands right under the video, with a head to hide it.

import { partOf } from '../elements';
import { listen } from '../lifetime';
import { elementFrom, html } from '../markup';

const LIST_ID = 'following-cues';

interface FollowingCues {
  /** Brings the list to where it belongs now. It writes nothing when the list is there already. */
  relocate: () => void;
  open: () => void;
}

export const createFollowingCues = (): FollowingCues => {
  let isOpen = true;
  /** Marks where the list stood before it was moved. */
  let anchor: Comment | undefined;
  let lastVideo: Element | undefined;

  const showOpenState = (head: Element, list: HTMLElement) => {
    const toggle = partOf(head, 'button');
    const label = isOpen ? '隐藏' : '显示';
    list.hidden = !isOpen;
    toggle.setAttribute('aria-expanded', String(isOpen));
    // Writing the text would wake the shell's observer, which calls this function.
    if (toggle.textContent !== label) toggle.textContent = label;
  };

  const createHead = (): HTMLElement => {
    const head = elementFrom(html`
      <div class="following-cues-head">
        <strong>跟随字幕</strong><button type="button" aria-controls="${LIST_ID}"></button>
      </div>`);
    listen(partOf(head, 'button'), 'click', () => {
      isOpen = !isOpen;
      relocate();
    });
    return head;
  };

  const moveUnderVideo = (list: HTMLElement, videoSlot: Element, head: Element) => {
    if (list.previousElementSibling !== head) {
      anchor = document.createComment('following-cues-position');
      list.before(anchor);
      list.id = LIST_ID;
      videoSlot.after(head, list);
    }
    showOpenState(head, list);
  };

  const putBack = (list: HTMLElement, shell: Element) => {
    if (list.parentElement?.matches('.study-primary')) {
      if (anchor?.isConnected) anchor.before(list);
      else shell.append(list);
    }
    list.hidden = false;
  };

  const relocate = () => {
    const shell = document.querySelector('#app .study-shell');
    const list = shell?.querySelector<HTMLElement>('.sentence-area');
    if (!shell || !list) return;
    if (list.closest('dialog')) {
      list.hidden = false;
      return;
    }

    const videoSlot = shell.querySelector('.study-video-slot');
    const video = videoSlot?.querySelector('#learningVideo');
    if (video && video !== lastVideo) {
      lastVideo = video;
      isOpen = true;
    }

    const head = shell.querySelector('.following-cues-head');
    if (videoSlot && list.querySelector('.practice-caption-help')) {
      moveUnderVideo(list, videoSlot, head ?? createHead());
    } else {
      head?.remove();
      putBack(list, shell);
      anchor?.remove();
      anchor = undefined;
    }
  };

  return {
    relocate,
    open: () => {
      isOpen = true;
    },
  };
};
