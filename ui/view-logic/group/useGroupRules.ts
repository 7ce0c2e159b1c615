/*
 * Provides the form rules for a group's name and announcement, with length limits from the system
 * configuration. Both functions return computed lists, so limits that arrive or change later reach
 * a form that is already open. The bounds are also passed to the error texts, which keeps message
 * and check in agreement.
 */
import type { FormItemRule } from 'element-plus'
import { storeToRefs } from 'pinia'
import { computed } from 'vue'
import { useI18n } from 'vue-i18n'
import {
  resolveGroupAnnouncementMaxLength,
  resolveGroupAnnouncementMinLength,
  resolveGroupNameMaxLength,
  resolveGroupNameMinLength,
} from '@/config/sysConfig'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { check } from '@/view-logic/list/formRules'

/** Validation rules for a group name, with the error texts of the calling form. */
export function useGroupNameRules(requiredKey: string, lengthKey: string) {
  const { t } = useI18n()
  const { sysConfig } = storeToRefs(useSysConfigStore())
  return computed<FormItemRule[]>(() => {
    const min = resolveGroupNameMinLength(sysConfig.value)
    const max = resolveGroupNameMaxLength(sysConfig.value)
    // A name of spaces only fails the first rule, however long it is. Both length bounds are
    // inclusive.
    return [
      check((name) => !!name.trim(), t(requiredKey)),
      check((name) => name.length >= min && name.length <= max, t(lengthKey, { min, max })),
    ]
  })
}

/** Validation rules for an announcement. An empty one is valid: it clears the announcement. */
export function useGroupAnnouncementRules() {
  const { t } = useI18n()
  const { sysConfig } = storeToRefs(useSysConfigStore())
  return computed<FormItemRule[]>(() => {
    const min = resolveGroupAnnouncementMinLength(sysConfig.value)
    const max = resolveGroupAnnouncementMaxLength(sysConfig.value)
    // The minimum applies only to a text that isn't empty: with a minimum of 10, five characters
    // fail but none pass.
    return [
      check((text) => !text || text.length >= min, t('group.announcement.validation.minLength', { min })),
      check((text) => text.length <= max, t('group.announcement.validation.maxLength', { max })),
    ]
  })
}
