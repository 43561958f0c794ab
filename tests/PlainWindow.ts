import { defineComponent, h } from 'vue'

/**
 * Stands in for `AppWindow`, whose frame needs a real browser. Shows the window's content inside the page:
 *
 *     vi.mock('@/components/layout/AppWindow.vue', () => import('../../../tests/PlainWindow'))
 */
export default defineComponent({
  props: { open: Boolean, title: String },
  setup(props, { slots }) {
    return () => props.open && h('section', [slots.default?.(), slots.footer?.()])
  },
})
