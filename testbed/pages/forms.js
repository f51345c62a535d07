// Pages that take input, and pages that only inform.

const closeButton = (text = say('Close', '关闭')) => button('close', text, () => tell('CloseDialog'));

// Sends the form to the service, and shows what went wrong beside its buttons.
function submitRow(kind, fieldsOf, done) {
    const problem = h('small');
    const submit = () => callService('forms', {kind, ...fieldsOf()}).then(done, error => problem.textContent = error.message);
    return h('.row.end', problem, closeButton(say('Cancel', '取消')), primaryButton('submit', say('Submit', '提交'), submit));
}

pages.feedback = () => {
    document.body.className = 'sheet';
    const text = h('textarea', {id: 'text', rows: 11});
    const withLog = h('input', {id: 'withLog', type: 'checkbox', checked: true});
    show(heading(say('Feedback', '意见反馈')), field(say('What should we know?', '请描述您的问题或建议'), text),
         h('label', withLog, say('Attach the client’s log', '同时上传客户端日志')),
         submitRow('feedback', () => ({text: text.value}), ({id}) => {
             send('UploadClientLog', {upload: withLog.checked, id});
             show(heading(say('Thank you', '感谢您的反馈'), closeButton()), h('p.quiet', say('Your feedback has the number ', '反馈编号：') + id));
         }));
};

pages.coordinates = async () => {
    document.body.className = 'sheet';
    const lon = h('input', {id: 'lon', value: query.get('lon')}), lat = h('input', {id: 'lat', value: query.get('lat')});
    const map = mapOf((await organisation()).branches);
    map.style.height = '330px';
    const mark = () => {
        map.querySelector('.chosen')?.remove();
        map.append(pinAt(lon.value, lat.value, '.pin.chosen'));
    };
    map.onclick = event => {
        const box = map.getBoundingClientRect();
        lon.value = ((event.clientX - box.left) / box.width * 360 - 180).toFixed(4);
        lat.value = (90 - (event.clientY - box.top) / box.height * 180).toFixed(4);
        mark();
    };
    lon.oninput = lat.oninput = mark;
    mark();
    const save = () => {
        send('UpdateCoordinate', {id: query.get('id'), type: query.get('type'), lon: lon.value, lat: lat.value});
        send('CloseDialog');
    };
    show(heading(say('Location of ', '设置位置：') + query.get('name').replace(/\+/g, ' ')), map,
         h('.row.end', field(say('Longitude', '经度'), lon), field(say('Latitude', '纬度'), lat), h('h1'),
           closeButton(say('Cancel', '取消')), primaryButton('submit', say('Save', '保存'), save)));
};

function application(kind, title, question) {
    const text = h('input', {id: 'text'});
    show(h('.card.narrow', h('h2', title), field(question, text), submitRow(kind, () => ({text: text.value}), () => QtBridge_CloseDialog())));
}

pages.email = () => application('email', say('Verify your e-mail address', '邮箱认证'), say('E-mail address', '邮箱地址'));
pages.videoRight = () => application('videoRight', say('Apply for the right to watch video', '申请视频查看权限'), say('Reason', '申请理由'));
pages.certification = () => application('certification', say('Certify your organisation', '组织认证'), say('Registration number', '统一社会信用代码'));

function notice(title, ...paragraphs) {
    show(h('.card.narrow', h('h2', title), paragraphs.map(text => h('p', text))));
}

const standIn = say('The local test service shows this page in place of the real one.', '本地测试服务以此页面代替真实页面。');

pages.speaker = () => notice(say('Smart speaker', '智能喇叭'), say('Signed in as ', '当前账号：') + query.get('phone'),
    say('This organisation has no speakers yet.', '该组织还没有喇叭设备。'), standIn);
pages.publicity = () => notice(say('Emergency publicity', '应急宣传'),
    say('The partner has accepted your sign-on. There are no announcements.', '已登录合作方平台，暂无宣传内容。'), standIn);
pages.partner = () => notice(say('Partner service', '合作方服务'),
    ...(document.body.dataset.user ? [say('Signed on as ', '已登录：') + document.body.dataset.user] : []), standIn);
pages.other = () => notice('Dorvik', standIn);

pages.guide = () => show(...[
    [say('Watching video', '查看视频'), say('Double-click a camera in the tree, or drag it into a window. The toolbar below the wall switches between live video and recordings.',
        '双击设备树中的设备，或将其拖入窗口。视频墙下方的工具栏可切换实时画面与录像回放。')],
    [say('Polling', '轮巡'), say('A polling task shows its cameras in turn. Create one on the Polling tab beside the tree.',
        '轮巡任务会依次显示其中的设备，可在设备树旁的轮巡页签中创建。')],
    [say('Alarms', '告警'), say('Choose which alarms you receive in the Alarms module, and who is told about an outage in the Offline module.',
        '在告警中心选择要接收的告警，在离线告警中设置设备离线时的通知对象。')],
].map(([title, text]) => h('.card.narrow', h('h2', title), text)));
