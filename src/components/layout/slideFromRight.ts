import { createAnimation, type Animation } from '@ionic/vue'

/** Makes the animation of a window that comes in from the right, or in reverse leaves to the right. */
const slide =
  (way: 'normal' | 'reverse', duration: number) =>
  (frame: HTMLElement): Animation => {
    const part = (selector: string) =>
      createAnimation().addElement(frame.shadowRoot!.querySelector(selector)!)
    return createAnimation()
      .easing('cubic-bezier(0.32, 0.72, 0, 1)')
      .duration(duration)
      .direction(way)
      .addAnimation([
        part('ion-backdrop').fromTo('opacity', 0.01, 'var(--backdrop-opacity)'),
        part('.modal-wrapper')
          .fromTo('opacity', 1, 1)
          .fromTo('transform', 'translateX(100%)', 'translateX(0)'),
      ])
  }

export const slideFromRight = { enterAnimation: slide('normal', 280), leaveAnimation: slide('reverse', 200) }
