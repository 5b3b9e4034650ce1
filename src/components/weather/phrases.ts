/** The weather provider's phrases, by the picture that shows them. */
const phrases = {
  sun: '晴 平静 热',
  cloud: '少云 晴间多云 多云 阴',
  wind: '有风 微风 和风 清风 强风/劲风 疾风 大风 烈风 风暴 狂爆风 飓风 热带风暴 龙卷风',
  haze: '霾 中度霾 重度霾 严重霾',
  rain:
    '阵雨 雷阵雨 雷阵雨并伴有冰雹 小雨 中雨 大雨 暴雨 大暴雨 特大暴雨 强阵雨 强雷阵雨 极端降雨 毛毛雨/细雨 雨 ' +
    '小雨-中雨 中雨-大雨 大雨-暴雨 暴雨-大暴雨 大暴雨-特大暴雨 冻雨',
  sleet: '雨雪天气 雨夹雪 阵雨夹雪',
  snow: '雪 阵雪 小雪 中雪 大雪 暴雪 小雪-中雪 中雪-大雪 大雪-暴雪 冷',
  fog: '雾 浓雾 强浓雾 轻雾 大雾 特强浓雾',
  dust: '浮尘 扬沙 沙尘暴 强沙尘暴',
}

const pictures = new Map(
  Object.entries(phrases).flatMap(([picture, words]) => words.split(' ').map((word) => [word, picture] as const)),
)

/** The picture's address for a phrase; undefined if the phrase is unknown. */
export function phrasePicture(phrase: string) {
  const name = pictures.get(phrase)
  return name && `/weather/${name}.svg`
}
