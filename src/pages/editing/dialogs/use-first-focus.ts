import { onMounted, type ShallowRef } from 'vue'

/** The field is ready to be typed into as soon as its dialog has come into place. */
export function useFirstFocus(field: Readonly<ShallowRef<HTMLInputElement | null>>) {
  onMounted(() => field.value?.focus({ preventScroll: true }))
}
