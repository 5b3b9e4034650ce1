import { appApi } from '@/api/appApi'
import { deviceApi } from '@/api/deviceApi'
import { useLoad } from '@/blocks/useLoad'
import { useSubmit } from '@/blocks/useSubmit'
import type { AccessDevice } from '@/records/device'
import { usePage } from '@/shell/page'
import { parseRecord } from '@/utils/parse'

/** The device of the current page, at first from the list, and reloaded whenever the page is shown. */
export function useDevice<Device extends { id?: string; staysOpen?: string } = AccessDevice>() {
  const { query, open, back, on, setTitle } = usePage()
  const submit = useSubmit()
  const opened = parseRecord<Device>(query.str) ?? ({} as Device)
  const stored = useLoad<Device>(() => deviceApi.deviceDetail({ id: opened.id }), opened)
  const reload = () => (opened.id ? stored.reload() : undefined)
  on('show', reload)
  setTitle('设备详情')

  return {
    device: stored.data,
    reload,
    edit: () => open('./add', { str: stored.data.value }),
    async remove(sn?: string) {
      // the device from the list doesn't name the keys that end with it
      async function ask() {
        if (!stored.answered.value) await reload()
        return `${stored.data.value.staysOpen ?? ''}是否确认删除设备`
      }
      if (await submit({ ask, send: () => appApi.entranceguardDelete({ sn }) })) back(1, 'initData')
    },
  }
}
