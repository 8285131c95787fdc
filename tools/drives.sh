# All that the machine of on-drives does: it makes the drives, and then runs the command it was given. What it prints
# before that is shown when it fails.
set -euo pipefail

export PATH=/usr/sbin:/usr/bin:/sbin:/bin HOME=/root
trap 'busybox poweroff -f' EXIT
mount -t proc proc /proc
mount -t sysfs sys /sys
mount -t devtmpfs dev /dev
mount -t tmpfs run /run
mount -t tmpfs mnt /mnt
modprobe loop
busybox ip link set lo up

cat >/etc/fstab <<'END'
/run/fat.disk      /mnt/fat    vfat        loop,utf8,shortname=mixed,flush
/run/exfat.disk    /mnt/exfat  exfat       loop
/run/ntfs.disk     /mnt/ntfs   ntfs-3g     windows_names
/run/btrfs.disk    /mnt/btrfs  btrfs       loop
/run/server.disk   /srv        ext4        loop
//127.0.0.1/music  /mnt/smb    cifs        guest
127.0.0.1:/        /mnt/nfs    nfs4        defaults
:/srv/sshfs        /mnt/sshfs  fuse.sshfs  ssh_command=sh\040-c\040/usr/lib/openssh/sftp-server
END

make_disks() {
  truncate -s 200M /run/{fat,exfat,ntfs,btrfs,server}.disk
  mkfs.vfat -F 32 /run/fat.disk
  mkfs.exfat /run/exfat.disk
  mkntfs --fast --force /run/ntfs.disk
  mkfs.btrfs /run/btrfs.disk
  mkfs.ext4 /run/server.disk
}

start_servers() {
  mount /srv
  mkdir /srv/{smb,nfs,sshfs}

  mkdir -p /var/lib/samba/private /var/log/samba /var/cache/samba
  cat >/run/smb.conf <<'END'
[global]
map to guest = Bad User
[music]
path = /srv/smb
guest ok = yes
force user = root
read only = no
END
  smbd --daemon --configfile=/run/smb.conf

  mkdir -p /var/lib/nfs
  touch /var/lib/nfs/etab
  echo '/srv/nfs *(rw,insecure,no_root_squash,no_subtree_check,fsid=0)' >/etc/exports
  mount -t nfsd nfsd /proc/fs/nfsd
  exportfs -a
  rpc.nfsd --no-nfs-version 3
  rpc.mountd --no-nfs-version 3
  echo Y >/proc/fs/nfsd/v4_end_grace # nobody was there before
}

mount_drives() {
  local drive
  for drive in /mnt/{fat,exfat,ntfs,btrfs,smb,nfs,sshfs}; do
    mkdir "$drive"
    timeout 60 bash -c 'until mount "$0"; do sleep 0.2; done' "$drive" # its server may not be ready yet
  done
}

make_disks
start_servers
mount_drives
export TEST_DRIVES="$(echo /mnt/*)"

stty -F /dev/ttyS1 raw
stty -F /dev/ttyS2 raw
code=0
"$@" </dev/null >/dev/ttyS1 2>&1 || code=$?
echo $code >/dev/ttyS2
