import { ref, shallowRef } from 'vue'
import { useI18n } from 'vue-i18n'
import { DeptApi } from '@/api/DeptApi'
import { messageError } from '@/constants/toasts'
import type { DeptNode } from '@/types'
import type { CandidateList } from './useCandidateList'

/** A department as the kit's tree shows it. */
export interface DeptTreeNode {
  value: string
  label: string
  children: DeptTreeNode[]
}

const convertToTreeNode = ({ id, label, children }: DeptNode): DeptTreeNode => ({
  value: id,
  label,
  children: (children ?? []).map(convertToTreeNode),
})

/** The people of one department, which is chosen from the tree of all. */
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
        // The people of the department before are still listed, so it is named again.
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
    /** Begins with that department, or with the one chosen before. */
    async loadDepartments(first?: string): Promise<void> {
      const deptId = first || selectedDeptId.value
      // What the tab before has listed goes at once.
      void handleDeptChange()
      await Promise.all([fetchDeptTree(), handleDeptChange(deptId)])
    },
  }
}
