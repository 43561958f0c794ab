import { defineComponent, h, watch } from 'vue'

/**
 * Stands in for `AppWindow`, whose frame needs a real browser. Shows the window's content inside the page:
 *
 *     vi.mock('@/components/layout/AppWindow.vue', () => import('../../../tests/PlainWindow'))
 */
export default defineComponent({
  props: { open: Boolean, title: String },
  emits: ['close'],
  setup(props, { slots, emit }) {
    watch(
      () => props.open,
      (now) => now || emit('close'),
    )
    return () => props.open && h('section', [slots.default?.(), slots.footer?.()])
  },
})
