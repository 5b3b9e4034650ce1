import { shallowRef } from 'vue'
import { appApi } from '@/api/appApi'
import { useSubmit } from '@/blocks/useSubmit'
import type { AccessDevice } from '@/records/device'
import { usePage } from '@/shell/page'
import { parseRecord } from '@/utils/parse'

/** The device that its page was opened with. */
export function useDevice<Device extends object = AccessDevice>() {
  const { query, open, back, setTitle } = usePage()
  const submit = useSubmit()
  const device = shallowRef(parseRecord<Device>(query.str) ?? ({} as Device))
  setTitle('设备详情')

  return {
    device,
    edit: () => open('./add', { str: device.value }),
    async remove(sn?: string) {
      const send = () => appApi.entranceguardDelete({ sn })
      if (await submit({ ask: '是否确认删除设备', send })) back(1, 'initData')
    },
  }
}
