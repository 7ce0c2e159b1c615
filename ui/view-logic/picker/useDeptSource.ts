import { ref, shallowRef } from 'vue'
import { useI18n } from 'vue-i18n'
import { DeptApi } from '@/api/DeptApi'
import { messageError } from '@/constants/toasts'
import type { Dept } from '@/types'
import type { CandidateList } from './useCandidateList'

/** A node of Element Plus's tree. */
export interface DeptTreeNode {
  value: string
  label: string
  children: DeptTreeNode[]
}

const convertToTreeNode = ({ id, label, children }: Dept): DeptTreeNode => ({
  value: id,
  label,
  children: (children ?? []).map(convertToTreeNode),
})

/** The department tab: a tree of departments, and the members of the selected one. */
export function useDeptSource({ show, load, hasFailed }: CandidateList, isMounted: () => boolean) {
  const { t } = useI18n()
  const deptTreeData = shallowRef<DeptTreeNode[]>([])
  const selectedDeptId = ref('')
  let listedDeptId = ''

  async function fetchDeptTree(): Promise<void> {
    try {
      deptTreeData.value = ((await DeptApi.list()) ?? []).map(convertToTreeNode)
    } catch (error) {
      console.warn('Departments not loaded:', error)
      if (!isMounted()) return
      hasFailed.value = true
      messageError(t('userSelect.messages.loadDeptFailed'))
    }
  }

  const fetchDeptUsers = (deptId: string): Promise<void> =>
    load({
      source: 'dept',
      request: DeptApi.users(deptId, 1, DeptApi.everybody),
      keepsList: true,
      onLoaded() {
        listedDeptId = deptId
      },
      onFailed() {
        // The members of the previous department are still listed: select it again.
        selectedDeptId.value = listedDeptId || deptId
        messageError(t('userSelect.messages.loadDeptUsersFailed'))
      },
    })

  async function handleDeptChange(deptId = ''): Promise<void> {
    selectedDeptId.value = deptId
    if (deptId) return fetchDeptUsers(deptId)
    listedDeptId = ''
    show([])
  }

  return {
    deptTreeData,
    selectedDeptId,
    handleDeptChange,
    /** Selects `first`, or the department that was selected last. */
    async loadDepartments(first?: string): Promise<void> {
      const deptId = first || selectedDeptId.value
      // Clear the list of the previous tab at once.
      void handleDeptChange()
      await Promise.all([fetchDeptTree(), handleDeptChange(deptId)])
    },
  }
}
